/** Where a whole work has pages, "321", "xvi+496" or "viii, 333 p." says how many. */
export const isPageCount = (text: unknown) =>
  /^(?:[ivxlc]+ ?[,+] ?)?\d+(?: ?(?:pp?|pages|S|Seiten)\.?)?$/i.test(String(text));

/** Styles say themselves that these are pages: of "xxiv, 321 p. : ill." they print the number. */
export function countPages(text: unknown): string | undefined {
  const count = String(text).trim();
  if (!/[^\divxlc]/i.test(count)) return count;
  return (/(?<!\d)(\d+)\s*(?:p|pp|pages?|S|Seiten|págs?)\b/i.exec(count) ??
    /^[ivxlc]+\s*[,+]\s*(\d+)$/i.exec(count))?.[1];
}
