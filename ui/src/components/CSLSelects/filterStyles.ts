import { type SearchStyleEntry, searchStyleList } from '@reflorium/shared';

export const MAX_RESULTS = { PER_PAGE: 20, TOTAL: 200 };

/** How many styles are offered after so many times at the end of the list. */
export const getFilteredListEnd = (page: number) => (page + 1) * MAX_RESULTS.PER_PAGE;

/** The styles that match a query; without one, the current style comes first, even if the list lacks it. */
export function getFilteredStyles(
  list: readonly SearchStyleEntry[],
  query: string,
  current: SearchStyleEntry | undefined,
): readonly SearchStyleEntry[] {
  const found = searchStyleList(list, query).slice(0, MAX_RESULTS.TOTAL);
  if (query || !current) return found;
  return [current, ...found.filter(({ _id }) => _id !== current._id)];
}
