import type { SearchChannel, Source } from './dialogState';

type SearchType = SearchChannel['searchType'];

/** What the analytics service calls the places that are searched. */
const placeNames: Readonly<Record<SearchType, string>> = {
  article: 'online-articles',
  book: 'online-books',
  library: 'library',
};

const byPlace = (action: string) =>
  Object.fromEntries(Object.entries(placeNames).map(([type, name]) => [type, `${action}:${name}`])) as Record<
    SearchType,
    string
  >;

type BySource = Readonly<Record<Source, Readonly<Record<SearchType, string>>>>;

export const trackMapChannelChange: BySource = {
  keyboard: byPlace('switch-search-tabs:keyboard-shortcut'),
  mouse: byPlace('switch-search-tabs:tab'),
};

export const trackMapReferenceAdd: BySource = {
  keyboard: byPlace('choose-citation:keyboard-shortcut'),
  mouse: byPlace('choose-citation:list-item'),
};

/** Only online searches have filters. */
export const trackMapSpecialSearchFilter = new Map(
  Object.entries({
    author: byPlace('special-search-filter:authors'),
    title: byPlace('special-search-filter:title'),
    year: byPlace('special-search-filter:year'),
  }),
);
