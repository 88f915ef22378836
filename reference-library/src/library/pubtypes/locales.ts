/** Where a bare language, or a region without texts of its own, is looked up. */
const mainLocales = [
  ['en', 'en-US'],
  ['de', 'de-DE'],
  ['es', 'es-ES'],
  ['pt', 'pt-PT'],
] as const;

/** The one of these locales that holds a language's texts. No language stands in for another. */
export function findLocale<L extends string>(language: string, locales: readonly L[]): L | undefined {
  const code = language.toLowerCase();
  const find = (wanted: string | undefined) => locales.find((locale) => locale === wanted);
  const exact = code.replace(/^([a-z]{2}-)([a-z]{2})$/, (_, start, region) => start + region.toUpperCase());
  return find(exact) ?? find(mainLocales.find(([start]) => code.startsWith(start))?.[1]);
}
