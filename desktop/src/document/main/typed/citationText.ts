import { findWords } from './alignWords';

const pairs = ['()', '[]', '“”', '«»'];

/** Removes brackets and quotation marks that have no counterpart in the text, such as the "]" of "], 45". */
export function dropHalfPairs(text: string): string {
  const half = new Set<number>();
  for (const [open, close] of pairs) {
    const opened: number[] = [];
    for (const [at, sign] of [...text].entries()) {
      if (sign === open) opened.push(at);
      else if (sign === close && opened.pop() === undefined) half.add(at);
    }
    for (const at of opened) half.add(at);
  }
  return [...text].filter((_, at) => !half.has(at)).join('');
}

/**
 * Removes punctuation that belongs to the citation, such as the full stop of "Ibid., 45". Returns an empty string if
 * the text has no words, because punctuation alone is no addition.
 */
export const clean = (text: string): string =>
  findWords(text).length > 0
    ? dropHalfPairs(text)
        .replace(/^\.(?=\W)/, '')
        .trimEnd()
    : '';

const conjunctions = 'and|or|und|oder|et|ou|y|o|&';
const number = String.raw`\p{N}+(?:\p{L}\p{N}*)?(?:\s?[–-]\s?\p{N}+)?`;
const numbers = String.raw`${number}(?:(?:,| (?:${conjunctions}))\s?${number})*(?:\s?(?:ff?\.?|passim))?(?![\p{L}\p{N}])`;
const pageLabel = String.raw`(?:pp?|S)\.?\s?`;
/** A number is no page if it is a year, as in "2020", or counts something, as in "48 states". */
const noYear = String.raw`(?!(?:1[5-9]|20)\d\d(?!\d))`;
const noCount = String.raw`(?!\s*(?!(?:${conjunctions})(?!\p{L}))[\p{L}%])`;
/** Matches pages as users type them, such as ", pp. 45–47 and 50" and "S. 45 ff." What follows them is a remark. */
export const pages = new RegExp(
  String.raw`^[\s,:]*(?:${pageLabel}(?=${numbers})|${noYear}(?=${numbers}${noCount}))(?<page>${numbers})(?<remark>.*)$`,
  'su',
);

/**
 * Splits the text between two works: behind the bracket of a number, else at ";", at the last ",", or after the page of
 * the first work. If it has none of these, as in "Smith 2020 quoted in Jones 2021", it belongs to the second work.
 */
export function cutBetween(text: string): [after: string, before: string] {
  const bracket = /^[^[\]]*\]/.exec(text)?.[0].length;
  const page = pages.exec(text.replace(/[\s,]+$/, ''));
  const pageEnd = page ? page[0].length - page.groups!.remark!.length : 0;
  const semicolon = text.lastIndexOf(';');
  const cut = bracket ?? (semicolon < 0 ? Math.max(text.lastIndexOf(','), pageEnd) : semicolon);
  return [text.slice(0, cut), text.slice(cut)];
}

export const wordsOf = (text: string): string[] => findWords(text.toLowerCase()).map(({ word }) => word);
