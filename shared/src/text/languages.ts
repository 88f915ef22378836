import table from './data/languages.json';
import names from './data/localeNames.json';
import { lazy } from './lazy';

/** A language: its names, and its three-letter bibliographic code (German has a second one). */
export interface Language {
  readonly n: readonly string[];
  readonly a3: string | readonly string[];
}

/** The languages by their two-letter codes. */
export const languages = lazy<ReadonlyMap<string, Language>>(() => new Map(Object.entries(table)));

/** From every three-letter code and every name in lower case to the two-letter code. */
export const languageCodes = lazy<ReadonlyMap<string, string>>(() => {
  const codes = new Map<string, string>();
  for (const [code, { n, a3 }] of languages()) {
    for (const key of [a3, n].flat()) codes.set(key.toLowerCase(), code);
  }
  return codes;
});

/** The locales of citation styles, each with its language's name for itself. */
export const localeNames = lazy<ReadonlyMap<string, string>>(() => new Map(Object.entries(names)));
