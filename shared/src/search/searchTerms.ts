import { makeUniqueArray } from '../makeUniqueArray';
import { removeQuotationMarksAndPunctation } from '../text/cleaning';

export interface SearchTermOptions {
  /** The words of a search, separated by blanks. */
  searchTerms?: string;
  /** Words of one or two characters count too. */
  allowShortStrings?: boolean;
}

/** A word of one or two letters. In Chinese, Japanese and Korean most words are no longer, and say as much as others. */
export const isShortTerm = (term: string): boolean => term.length <= 2 && !/[\u2e80-\ud7ff]/.test(term);

/** The words of a search that are marked, the longest first, so that shorter ones may stand inside them. */
export function getSearchTerms(
  { searchTerms = '', allowShortStrings = false }: SearchTermOptions,
  strip: (term: string) => string = removeQuotationMarksAndPunctation,
): string[] {
  const terms = searchTerms
    .split(/\s+/)
    .filter((term) => allowShortStrings || !isShortTerm(term))
    .map((term) => strip(term))
    .filter(Boolean);
  return makeUniqueArray(terms.sort((a, b) => b.length - a.length));
}
