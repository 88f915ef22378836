export const conjunction = '(?:and|or|und|oder|et|ou|y|o|&)';
const number = String.raw`\p{N}+(?:(?!f)\p{L}\p{N}*)?(?:\s?[–-]\s?\p{N}+)?`;
const numbers = String.raw`${number}(?:(?:,| ${conjunction})\s?${number})*(?:\s?(?:ff?\.?|passim))?`;
const pagePattern = RegExp(
  String.raw`^[\s,:.]*(?<label>(?:pp?|S)\.?\s?)?(?<page>${numbers})(?!\.?[\p{L}\p{N}])(?<rest>.*)$`,
  'su',
);
/** Matches a year, because hardly any page has such a number. */
const year = /^(?:1[5-9]|20)\d\d(?!\d)/;
/** Follows a number that counts something: "48 states", "95 %" */
const counted = RegExp(String.raw`^\s*(?!${conjunction}(?!\p{L}))[\p{L}%]`, 'u');

/** Returns where the first number of a text begins, with its label, or -1. */
export const findNumber = (text: string): number => text.search(/(?:(?:pp?|S)\.?\s?)?\p{N}/u);

/**
 * Reads the page at the start of a text, as users type it: ", pp. 45–47 and 50", "S. 45 ff." `rest` is the text behind it.
 * Without a label such as "p.", 2020 is a year, and 48 in "48 states" is no page either. `isPage` means that it surely is
 * one, because it takes the place of another page.
 */
export function readPage(text: string, isPage = false): { page: string; rest: string } | undefined {
  const { label, page = '', rest = '' } = pagePattern.exec(text)?.groups ?? {};
  return page && (label || isPage || !(year.test(page) || counted.test(rest))) ? { page, rest } : undefined;
}
