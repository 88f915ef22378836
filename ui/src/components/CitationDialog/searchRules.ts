import { isWorthSearching, type SearchObject } from '../AdvancedSearch/searchObject';
import { activeChannelSelector } from './dialogSelectors';
import type { DialogState, Source } from './dialogState';
import { call, inTurn, keep, type Rule } from './rule';
import { freesField, getSearchedObject, takeBack } from './typeAhead';

/** All that is searched for as one text. */
const getSearchTerms = (searchObject: SearchObject | undefined): string => {
  if (!searchObject) return '';
  const { searchQuery, queryFilters, lookupFilters, fieldFilters } = searchObject;
  return [
    searchQuery,
    queryFilters.map(({ value }) => value).join(' '),
    lookupFilters.map(({ fullValue = '' }) => fullValue).join(' '),
    fieldFilters.map(({ value }) => value).join(' '),
  ].join(' ');
};

export const activeRow = (activeReference: number, activeReferenceSource: Source = 'keyboard') => ({
  activeReference,
  activeReferenceSource,
});

/** Whatever was asked for is of no use any more. */
export const voidSearch = ({ searchNumber }: DialogState) =>
  ({
    searchNumber: searchNumber + 1,
    searchPage: 1,
    awaitsAnswer: false,
    typedAhead: [],
    searchStatus: 'ok',
    searchResults: [],
    lookupResults: [],
  }) satisfies Partial<DialogState>;

/** In the library the first result is what is looked for; online a result is marked by the user only. */
export const firstMarked = (state: DialogState) =>
  activeChannelSelector(state)?.searchType === 'library' ? 0 : -1;

/** Sends the search as it stands now, for its present page. */
const sendSearch: Rule = (state) => {
  const { searchPage: page, searchNumber: number, advancedSearchType } = state;
  const searchObject = getSearchedObject(state);
  const channel = activeChannelSelector(state);
  if (!searchObject || !channel) return {};
  return {
    changes: { awaitsAnswer: true },
    calls: [
      channel.searchType === 'library'
        ? ['onChangeSearch', channel, searchObject, page, number]
        : ['onChangeAdvancedSearch', searchObject, advancedSearchType, page, number],
    ],
  };
};

/** Searches for what was typed, from its first page on. */
const search = inTurn(
  (state) => ({
    changes: {
      searchQuery: getSearchTerms(getSearchedObject(state)),
      searchNumber: state.searchNumber + 1,
      searchPage: 1,
      isRowChosen: false,
      ...activeRow(firstMarked(state)),
    },
  }),
  sendSearch,
);

/** No key is waited for any more. Several texts that stand in the field together are searched for anew. */
export const takeBackSteps: Rule = (state) => {
  const changes = takeBack(state);
  const isSearched = !changes.searchObject || changes.searchObject === getSearchedObject(state);
  return inTurn(() => ({ changes }), isSearched ? keep : search)(state);
};

/** The field holds another text. */
export const searchChange =
  (searchObject?: SearchObject, changes: Partial<DialogState> = {}): Rule =>
  (state) => {
    // The field tells the text that it was given back.
    const isTold = state.returnsText && searchObject?.plainText === state.searchObject?.plainText;
    const rowsAhead = isTold ? state.rowsAhead : 0;
    const set: Rule = () => ({ changes: { ...changes, searchObject, rowsAhead, returnsText: false } });
    // Behind a key that waits for its results it is the text of the next search.
    const isNext = state.typedAhead.length > 0 && freesField(state);
    if (isTold || isNext) return set(state);
    return inTurn(set, () => ({ changes: { typedAhead: [] } }), search)(state);
  };

/** Asks for a page of the present search. */
export const askForPage = (searchPage: number) => inTurn(() => ({ changes: { searchPage } }), sendSearch);

export const searchLoadMore = (): Rule => (state) =>
  state.searchHasMore && !state.awaitsAnswer ? askForPage(state.searchPage + 1)(state) : {};

export const clearSearch =
  (notify = true, close = true): Rule =>
  (state) => ({
    changes: {
      ...voidSearch(state),
      ...activeRow(-1),
      openCitation: null,
      searchQuery: getSearchTerms(state.searchObject),
      shouldDisplayResultsPlaceholder: true,
      ...(close && { channelListOpen: false }),
    },
    calls: notify ? [['onClearSearchTerms']] : [],
  });

export const emptyField = (): Rule => inTurn(() => ({ changes: { searchObject: undefined } }), clearSearch());

/** Nothing in the field is worth a search. With a search object its text stays. */
export const clearResults =
  (searchObject?: SearchObject): Rule =>
  (state) => {
    const { searchResults, awaitsAnswer, searchStatus, channelListOpen, typedAhead } = state;
    const isClear = !awaitsAnswer && !channelListOpen && searchResults.length === 0 && searchStatus === 'ok';
    const isNext = typedAhead.length > 0 && freesField(state);
    const set: Rule = () => ({ changes: { searchObject, returnsText: false } });
    return isClear || isNext ? set(state) : inTurn(set, clearSearch())(state);
  };

/** Behind a key that has been carried out. */
export const searchNext: Rule = (state) => {
  const isWaiting = state.typedAhead.length > 0;
  const next = getSearchedObject(state);
  if (next && isWorthSearching(next)) return inTurn(search, isWaiting ? call('onSearchNow') : keep)(state);
  return takeBackSteps(state);
};
