/** A citation style in the list that the user searches. */
export interface StyleListItem {
  _id: string;
  filename: string;
  /** Made by the user. */
  isUserStyle: boolean;
  searchString: string;
  title: string;
}

/** What is known about styles elsewhere. */
export interface StyleRules {
  searchStyleList(list: readonly StyleListItem[], query: string): readonly StyleListItem[];
  /** The same for all ids that a style has had. */
  convertStyleIdToBaseId(id: string): string;
  isCustomStyleFile(filename: string): boolean;
}

export const MAX_RESULTS = { PER_PAGE: 20, TOTAL: 200 };

/** How many styles are offered after so many times at the end of the list. */
export const getFilteredListEnd = (page: number) => (page + 1) * MAX_RESULTS.PER_PAGE;

/** The styles that match a query; without one, the current style comes first, even if the list lacks it. */
export function getFilteredStyles(
  { searchStyleList }: Pick<StyleRules, 'searchStyleList'>,
  list: readonly StyleListItem[],
  query: string,
  current: StyleListItem | undefined,
): readonly StyleListItem[] {
  const found = searchStyleList(list, query).slice(0, MAX_RESULTS.TOTAL);
  if (query || !current) return found;
  return [current, ...found.filter(({ _id }) => _id !== current._id)];
}
