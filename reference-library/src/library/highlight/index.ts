import { cutMarkup, escapeLiteral } from '@reflorium/shared';
import { unique } from '../../runtime/array';
import { removeQuotationMarksAndPunctation, splitWords } from '../../runtime/text';

export interface HighlightOptions {
  /** The words of a search, separated by blanks. */
  searchTerms?: string;
  /** Words of one or two characters count too. */
  allowShortStrings?: boolean;
}

/** The words of a search that are marked, the longest first, so that shorter ones may stand inside them. */
function markedTerms({ searchTerms = '', allowShortStrings = false }: HighlightOptions): string[] {
  const terms = splitWords(searchTerms)
    .filter((term) => allowShortStrings || term.length > 2)
    .map(removeQuotationMarksAndPunctation)
    .filter(Boolean);
  return unique(terms.sort((a, b) => b.length - a.length));
}

/** A short word is found as a word only, a longer one also inside others. */
function termPattern(term: string): RegExp {
  const source = escapeLiteral(term);
  return new RegExp(/^\w{1,2}$/.test(term) ? `\\b${source}\\b` : source, 'gi');
}

const mark = (match: string) => `<span class="rf-grid-highlight">${match.replaceAll('</', '')}</span>`;

/** Marks what the pattern finds in an HTML text. Its tags stay as they are. */
export const replaceOutsideTags = (html: string, pattern: RegExp): string =>
  cutMarkup(html)
    .map((piece) => (piece.tag ? piece.text : piece.text.replace(pattern, mark)))
    .join('');

/** Marks the words of a search in an HTML text. */
export function highlight<T extends string | null | undefined>(
  html: T,
  options?: HighlightOptions | null,
): T {
  if (!html || !options?.searchTerms) return html;
  return markedTerms(options).map(termPattern).reduce<string>(replaceOutsideTags, html) as T;
}
