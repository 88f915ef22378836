import { longLabel, shortLabel } from './alignWords';

export const conjunction = '(?:and|or|und|oder|et|ou|y|o|&)';
/** Roman numerals from ii to xxxix. "i", "v" and "x" may be something else. */
const roman = String.raw`(?=[ivx]{2})x{0,3}(?:ix|iv|v?i{0,3})(?!\p{L})`;
const number = String.raw`(?:${roman}|\p{N}+(?::\p{N}+)?(?:(?!f)\p{L}\p{N}*)?)(?:\s?[–-]\s?(?:${roman}|\p{N}+))?`;
const numbers = String.raw`${number}(?:(?:,| ${conjunction})\s?${number})*(?:\s?(?:ff?\.?|passim))?`;
const pageLabel = String.raw`(?:pp?|S)\.?`;
const pagePattern = RegExp(
  String.raw`^[\s,:.(]*(?<label>${pageLabel}\s?)?(?<page>${numbers})(?!\.?[\p{L}\p{N}])(?<rest>.*)$`,
  'su',
);
/** Matches a year, because hardly any page has such a number. */
const year = /^(?:1[5-9]|20)\d\d(?!\d)/;
/** Follows a number that counts something: "48 states", "95 %", but not "48 and 50", "48 n. 3" */
const counted = RegExp(String.raw`^\s*(?!(?:${conjunction}|nn?)(?!\p{L}))[\p{L}%]`, 'u');

const otherLabel = String.raw`${shortLabel}\.|§|${longLabel}`;
/** Matches the start of "Table 5", "ch. 3" and the like. */
const labelledStart = RegExp(String.raw`^\s*(?=(?:${otherLabel})\s?\p{N})`, 'u');
const numberStart = RegExp(String.raw`(?<!\p{L})(?:(?:${pageLabel}|${otherLabel})\s?)?\p{N}`, 'u');

/** Puts a comma before "Table 5", "ch. 3" and the like, as in "Smith 2020, ch. 3". */
export const addComma = (text: string): string => text.replace(labelledStart, ', ');

/** Returns where the first page, table or the like begins in a text, or -1. */
export function findNumber(text: string): number {
  const at = text.search(numberStart);
  const rest = text.slice(at);
  return at >= 0 && (labelledStart.test(rest) || readPage(rest)) ? at : -1;
}

/**
 * Reads the page at the start of a text, as users type it: ", pp. 45–47 and 50", "S. 45 ff." `rest` is the text behind it.
 * Without a label such as "p.", 2020 is a year, and 48 in "48 states" is no page either. `isPage` means that it surely is
 * one, because it takes the place of another page.
 */
export function readPage(text: string, isPage = false): { page: string; rest: string } | undefined {
  const { label, page = '', rest = '' } = pagePattern.exec(text)?.groups ?? {};
  return page && (label || isPage || !(year.test(page) || counted.test(rest))) ? { page, rest } : undefined;
}
