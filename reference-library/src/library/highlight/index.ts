import {
  escapeLiteral,
  getSearchTerms,
  type SearchTermOptions as HighlightOptions,
  replaceOutsideTags,
} from '@reflorium/shared';

export type { HighlightOptions };
export { replaceOutsideTags };

/** A short word is found as a word only, a longer one also inside others. */
function termPattern(term: string): RegExp {
  const source = escapeLiteral(term);
  return new RegExp(/^\w{1,2}$/.test(term) ? `\\b${source}\\b` : source, 'gi');
}

/** Marks the words of a search in an HTML text. */
export function highlight<T extends string | null | undefined>(
  html: T,
  options?: HighlightOptions | null,
): T {
  if (!html || !options?.searchTerms) return html;
  return getSearchTerms(options).map(termPattern).reduce<string>(replaceOutsideTags, html) as T;
}
