import {
  foldingTable,
  replaceDiacritics as foldLetters,
  lazy,
  localeNames,
  removeQuotationMarksAndPunctation,
  stopWords,
} from '@reflorium/shared';
import { unique } from './array';

export { normalizeLanguage } from '@reflorium/shared';

const isbnText = (value: unknown) =>
  typeof value === 'string' ? value.toUpperCase().replace(/[\s-]/g, '') : '';

/** Whether a value is a valid ISBN of ten characters, written with or without hyphens. */
export function isISBN10(value: unknown): boolean {
  const isbn = isbnText(value);
  if (!/^\d{9}[\dX]$/.test(isbn)) return false;
  const sum = [...isbn].reduce((sum, digit, at) => sum + (at + 1) * (digit === 'X' ? 10 : Number(digit)), 0);
  return sum % 11 === 0;
}

/** The last digit of a thirteen-digit ISBN, from the first twelve. */
function checkDigit(digits: string): number {
  const sum = [...digits].reduce((sum, digit, at) => sum + Number(digit) * (at % 2 ? 3 : 1), 0);
  return (10 - (sum % 10)) % 10;
}

/** Whether a value is a valid ISBN of thirteen digits. Numbers that begin with 9790 belong to printed music. */
export function isISBN13(value: unknown): boolean {
  const isbn = isbnText(value);
  return /^97(?:8\d|9[1-9])\d{9}$/.test(isbn) && checkDigit(isbn.slice(0, 12)) === Number(isbn[12]);
}

/** The thirteen-digit form of an ISBN of exactly ten characters; nothing of anything else. */
export function isbn10To13(isbn: string): string {
  if (!/^\d{9}.$/.test(isbn)) return '';
  const digits = `978${isbn.slice(0, 9)}`;
  return digits + checkDigit(digits);
}

/** The valid ISBNs in a text, in order. */
export function extractISBNs(
  text: unknown,
  options: { convert?: boolean; unique?: boolean; normalize?: boolean } = {},
): string[] {
  if (typeof text !== 'string') return [];
  let isbns = text.match(/[\dxX-]{2,}/g) ?? ([] as string[]);
  if (options.normalize) isbns = isbns.map(isbnText);
  isbns = isbns.filter((isbn) => isISBN10(isbn) || isISBN13(isbn));
  if (options.convert) isbns = isbns.map((isbn) => isbn10To13(isbn.replaceAll('-', '')) || isbn);
  return options.unique ? unique(isbns) : isbns;
}

const identifierForms: [name: string, matches: (query: string) => boolean][] = [
  ['doi', (query) => /^10\.[^/]+\/[^\s<>]/.test(query)],
  ['pmid', (query) => /^\d{7,8}$/.test(query)],
  ['pmc', (query) => /PMC\d/i.test(query)],
  ['arxivid', (query) => /\d{4}\.\d{4}/.test(query)],
  ['isbn', (query) => /^(?:\d{10}|\d{13}|\d{9}X|\d{12}X)$/i.test(query.replace(/[-\s.]/g, ''))],
];

/** A search for a bare identifier gets the prefix that the search understands; one for a stop word becomes empty. */
export function normalizeIdsForSearch(query: string): string {
  if (!query) return query;
  const bare = removeQuotationMarksAndPunctation(query);
  if (/^(?:pmid|doi|pmc|arxivid|isbn):/i.test(bare)) return bare;
  const form = identifierForms.find(([, matches]) => matches(bare));
  if (form) return `${form[0]}:${bare}`;
  return stopWords().has(bare.toLowerCase()) ? '' : bare;
}

/** What a choice of citation locales offers, the style's own first. */
export const getCslLocales = (): { abbr: string; name: string }[] => [
  { abbr: 'default', name: 'Language: Default' },
  ...Array.from(localeNames(), ([abbr, name]) => ({ abbr, name })),
];

const longS = 'ſ';

/** The text with its letters in plain form: "Dvořák" becomes "Dvorak". */
export const replaceDiacritics = (text: string): string => foldLetters(text.replaceAll(longS, 's'));

/** Every letter that has a plain form, and that form. The long s is an s here. */
export const diacriticsMap = lazy<ReadonlyMap<string, string>>(
  () => new Map([...foldingTable(), [longS, 's']]),
);

const lettersByPlainForm = lazy(() => {
  const letters = new Map<string, string>();
  for (const [letter, plain] of diacriticsMap()) letters.set(plain, (letters.get(plain) ?? '') + letter);
  return letters;
});

/** The source of a pattern that finds the text written with or without accents. */
export const addAllDiacritics = (text: string): string =>
  text.replace(/[a-z]/gi, (letter) => `[${lettersByPlainForm().get(letter)}]`);
