import type { ResultGroup, SearchAnswer } from '../dialogState';
import { dialogResultRowsSelector } from '../resultRows';
import { takeEarly } from './earlyEnter';
import { findMarked, firstMarked } from './rowRules';
import { call, inTurn, keep, type Rule } from './rule';
import { askForPage, dropEnter, searchLoadMore } from './searchRules';

/** Replaces the list with the first page of a search, and marks a row. */
const showFirstPage =
  (searchResults: readonly ResultGroup[]): Rule =>
  (state) => {
    const { searchNumber, isRowChosen, searchResultsLastCompleteChange } = state;
    const isRepeated = state.answeredNumber === searchNumber;
    const next = {
      ...state,
      searchPage: 1,
      answeredNumber: searchNumber,
      searchResults,
      searchResultsLastCompleteChange: searchResultsLastCompleteChange + 1,
    };
    // A row that the user has marked since typing the last letter stays marked, although the list was that of an
    // earlier text.
    const marked = isRepeated || isRowChosen ? findMarked(state, next) : -1;
    const activeReference = marked < 0 ? firstMarked(next) : marked;
    return inTurn(
      () => ({ changes: { ...next, activeReference } }),
      isRepeated && activeReference > 0 ? call('forceRowToView', activeReference) : keep,
      // An early Enter was meant for the marked work, which is not in the new list.
      isRowChosen && marked < 0 ? dropEnter : keep,
    )(state);
  };

const addPage =
  (added: readonly ResultGroup[]): Rule =>
  ({ searchResults }) => ({ changes: { searchResults: [...searchResults, ...added] } });

/** Takes over an answer of the host, unless it belongs to an earlier search. */
export const takeAnswer =
  ({ number, page }: SearchAnswer, searchResults: readonly ResultGroup[] = []): Rule =>
  (state) => {
    const isWanted = page === 1 || (state.awaitsAnswer && page === state.searchPage);
    if (number !== state.searchNumber || !isWanted) return {};
    const openList: Rule = () => ({ changes: { awaitsAnswer: false, channelListOpen: true } });
    if (state.searchStatus === 'error') return inTurn(openList, dropEnter)(state);

    const rowsBefore = page === 1 ? 0 : dialogResultRowsSelector(state).length;
    const goOn: Rule = (next) => {
      const rows = dialogResultRowsSelector(next).length;
      // If all results of a page are already cited, the list doesn't grow and so wouldn't ask for the next page.
      const needsMore = next.searchHasMore && rows === rowsBefore;
      return inTurn(
        () => ({ changes: { shouldDisplayResultsPlaceholder: needsMore && rows === 0 } }),
        needsMore ? searchLoadMore() : takeEarly,
      )(next);
    };
    return inTurn(openList, page === 1 ? showFirstPage(searchResults) : addPage(searchResults), goOn)(state);
  };

/** Repeats the search after the host has dropped all searches and results, because the text is still in the field. */
export const searchAgain: Rule = inTurn(dropEnter, (state) =>
  state.awaitsAnswer || state.answeredNumber === state.searchNumber ? askForPage(1)(state) : {},
);
