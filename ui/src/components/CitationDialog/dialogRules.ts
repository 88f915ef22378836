import type { CiteOptions, DocPub } from '@reflorium/shared';
import { moveItem } from '../../reorder/reordering';
import type { SearchObject } from '../AdvancedSearch/searchObject';
import type { CitationMatcher } from './citationMatcher';
import {
  citationOptionLines,
  type DialogCallbacks,
  type DialogState,
  type HostValues,
  type LookupEndpoint,
  type OnlineSearchType,
  type ResultGroup,
  type SearchAnswer,
  type SearchChannel,
  type SearchStatus,
  type Source,
} from './dialogState';
import type { ResultRow } from './resultRows';
import { trackMapChannelChange, trackMapReferenceAdd } from './tracking';

/** What the list of results is told. */
export interface ListCalls {
  searchResetResultsCache(row: number): void;
  forceRowToView(row: number): void;
}

type Callable = DialogCallbacks & ListCalls;
/** A function by its name, and what it is called with. */
export type Call = {
  [Name in keyof Callable]: [name: Name, ...values: Parameters<Callable[Name]>];
}[keyof Callable];

/** New values of the state, and what is called once they hold. */
export interface Outcome {
  changes?: Partial<DialogState>;
  calls?: Call[];
}

export type Rule = (state: DialogState) => Outcome;

/** Leaves everything as it is. */
const keep: Rule = () => ({});

/** Rules one after the other; each sees what those before it have changed. */
export const inTurn =
  (...rules: readonly Rule[]): Rule =>
  (state) => {
    let changes: Partial<DialogState> = {};
    const calls: Call[] = [];
    for (const rule of rules) {
      const outcome = rule({ ...state, ...changes });
      changes = { ...changes, ...outcome.changes };
      calls.push(...(outcome.calls ?? []));
    }
    return { changes, calls };
  };

const call =
  (...made: Call): Rule =>
  () => ({ calls: [made] });

/** Where the open citation stands once one has been taken out. */
export function getOpenCitationAfterRemoval(open: number | null, removed: number): number | null {
  if (open === null || open === removed) return null;
  return open > removed ? open - 1 : open;
}

/** Where the open citation stands once one has been moved. */
export function getOpenCitationAfterReorder(open: number | null, from: number, to: number): number | null {
  if (open === null) return null;
  if (open === from) return to;
  const isPassed = Math.min(from, to) <= open && open <= Math.max(from, to);
  if (!isPassed) return open;
  return from < open ? open - 1 : open + 1;
}

/** All that is searched for as one text. */
export const getSearchTerms = (searchObject: SearchObject | undefined): string => {
  if (!searchObject) return '';
  const { searchQuery, queryFilters, lookupFilters, fieldFilters } = searchObject;
  return [
    searchQuery,
    queryFilters.map(({ value }) => value).join(' '),
    lookupFilters.map(({ fullValue = '' }) => fullValue).join(' '),
    fieldFilters.map(({ value }) => value).join(' '),
  ].join(' ');
};

export const activeChannelSelector = ({ channels, activeChannel }: DialogState): SearchChannel | undefined =>
  channels[activeChannel];

export const channelListOpenSelector = ({ view, channelListOpen }: DialogState) =>
  view !== 'compact' || channelListOpen;

export const submitDialogSelector = ({ citations, isUpdatingCitation }: DialogState) =>
  citations.length > 0 || Boolean(isUpdatingCitation);

export interface DialogTools extends CitationMatcher {
  dialogResultRowsSelector(state: DialogState): readonly ResultRow[];
}

const activeRow = (activeReference: number, activeReferenceSource: Source = 'keyboard') => ({
  activeReference,
  activeReferenceSource,
});

/** Whatever was asked for is of no use any more. */
const voidSearch = ({ searchNumber }: DialogState) =>
  ({
    searchNumber: searchNumber + 1,
    searchPage: 1,
    awaitsAnswer: false,
    searchStatus: 'ok',
    searchResults: [],
    lookupResults: [],
  }) satisfies Partial<DialogState>;

/** In the library the first result is what is looked for; online a result is marked by the user only. */
const firstMarked = (state: DialogState) => (activeChannelSelector(state)?.searchType === 'library' ? 0 : -1);

/**
 * Everything that can happen to the dialog, as rules that don't touch anything. Each is a function from what happened
 * to what follows for the state.
 */
export function createDialogRules(tools: DialogTools) {
  const { dialogResultRowsSelector: getRows, findCited, areEqualCitations } = tools;

  const track = (eventName: string) => call('onTrack', eventName);

  /** Sends the search as it stands now, for its present page. */
  const sendSearch: Rule = (state) => {
    const { searchObject, searchPage: page, searchNumber: number, advancedSearchType } = state;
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

  const beginSearch = (searchObject: SearchObject | undefined, changes: Partial<DialogState> = {}) =>
    inTurn(
      (state) => ({
        changes: {
          ...changes,
          searchObject,
          searchQuery: getSearchTerms(searchObject),
          searchNumber: state.searchNumber + 1,
          searchPage: 1,
          ...activeRow(firstMarked(state)),
        },
      }),
      sendSearch,
    );

  /** Asks for a page of the present search. */
  const askForPage = (searchPage: number) => inTurn(() => ({ changes: { searchPage } }), sendSearch);

  const searchLoadMore = (): Rule => (state) =>
    state.searchHasMore && !state.awaitsAnswer ? askForPage(state.searchPage + 1)(state) : {};

  const clearSearch =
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

  /** With a search object the text stays, though there is nothing to search for in it. */
  const clearResults =
    (searchObject?: SearchObject): Rule =>
    (state) => {
      const { searchResults, awaitsAnswer, searchStatus, channelListOpen } = state;
      const isClear =
        !awaitsAnswer && !channelListOpen && searchResults.length === 0 && searchStatus === 'ok';
      const set: Rule = () => ({ changes: { searchObject } });
      return isClear ? set(state) : inTurn(set, clearSearch())(state);
    };

  const clearCitations = (): Rule => (state) => ({
    changes: {
      ...voidSearch(state),
      ...activeRow(0),
      citations: [],
      channelListOpen: false,
      openCitation: null,
      // Another Enter, before the window is gone, must not submit an empty citation in place of the one in Word.
      ...(state.view === 'compact' && { searchObject: undefined, isUpdatingCitation: false }),
    },
  });

  const passCitations: Rule = ({ citations }) => ({ calls: [['onCitationChange', citations]] });

  const dialogSubmit = (): Rule =>
    inTurn(
      ({ citations, isUpdatingCitation = false }) => ({
        calls: [['onComplete', citations, isUpdatingCitation]],
      }),
      (state) => (state.view === 'compact' ? clearCitations()(state) : {}),
    );

  const referenceAdd =
    ({ cited, citation }: { cited?: boolean | undefined; citation: DocPub }, source: Source): Rule =>
    (state) => {
      if (cited) return {};
      const add: Rule = ({ citations }) => ({ changes: { citations: [...citations, citation] } });
      const searchType = activeChannelSelector(state)?.searchType ?? 'library';
      const tracked = track(trackMapReferenceAdd[source][searchType]);
      const row = state.activeReference;
      return state.view === 'compact'
        ? // The list is closed before the next key comes, or that would take another result.
          inTurn(add, passCitations, clearResults(), tracked)(state)
        : inTurn(
            add,
            call('searchResetResultsCache', row),
            call('forceRowToView', row),
            dialogSubmit(),
            tracked,
          )(state);
    };

  const citationEdit = (index: number, options: CiteOptions): Rule =>
    inTurn(
      ({ citations }) => ({
        changes: {
          citations: citations.map((pub, place) =>
            place === index ? { ...pub, _cite_options: options } : pub,
          ),
        },
      }),
      passCitations,
    );

  const closePanel = {
    shouldDisplayCitationOptions: false,
    citeOptionsCitation: null,
    citeOptionsCitationIndex: null,
    activeCitationOptionLine: 0,
  } satisfies Partial<DialogState>;
  const citeOptionsClose = (): Rule =>
    inTurn(() => ({ changes: closePanel }), track('toggle-citation-details:keyboard-shortcut'));

  const findRow = (state: DialogState, wanted: DocPub): number => {
    const rows = getRows(state);
    const same = findCited(
      rows.flatMap(({ citation }) => citation ?? []),
      [wanted],
    );
    return rows.findIndex(({ citation }) => citation && same.has(citation));
  };

  /** The row of the work that is marked before a change, wherever it stands afterwards. */
  function findMarkedAgain(before: DialogState, after: DialogState): number {
    const marked = getRows(before)[before.activeReference]?.citation;
    const row = marked ? findRow(after, marked) : -1;
    return row < 0 ? firstMarked(after) : row;
  }

  /**
   * Word may put references in front while the user writes a page number. Details and panel go on with their citation
   * wherever that stands now, and close when it is gone.
   */
  const takeCitations =
    (citations: readonly DocPub[] | undefined): Rule =>
    (state) => {
      if (!citations) return {};
      if (areEqualCitations(state.citations, citations)) return { changes: { citations } };
      const placeOf = (pub: DocPub | null | undefined) => citations.findIndex(({ _id }) => _id === pub?._id);
      const { openCitation, citeOptionsCitation, citeOptionsCitationIndex, activeReference } = state;
      const open = openCitation === null ? -1 : placeOf(state.citations[openCitation]);
      const edited = typeof citeOptionsCitationIndex === 'number' ? placeOf(citeOptionsCitation) : undefined;
      const changes: Partial<DialogState> = {
        citations,
        openCitation: open < 0 ? null : open,
        searchResultsLastCompleteChange: state.searchResultsLastCompleteChange + 1,
        ...(edited !== undefined && (edited < 0 ? closePanel : { citeOptionsCitationIndex: edited })),
      };
      const marked = activeReference < 0 ? activeReference : findMarkedAgain(state, { ...state, ...changes });
      return { changes: { ...changes, activeReference: marked } };
    };

  const takeAnswer =
    (
      answer: SearchAnswer,
      searchResults: readonly ResultGroup[] = [],
      searchStatus: SearchStatus = 'ok',
    ): Rule =>
    (state) => {
      const isWanted = answer.page === 1 || answer.page === state.searchPage;
      if (answer.number !== state.searchNumber || !isWanted) return {};
      const taken = {
        awaitsAnswer: false,
        channelListOpen: true,
        searchStatus,
      } satisfies Partial<DialogState>;
      if (searchStatus === 'error') return { changes: taken };
      const isFirst = answer.page === 1;
      const next: DialogState = {
        ...state,
        ...taken,
        searchPage: answer.page,
        answeredNumber: answer.number,
        searchResults: isFirst ? searchResults : [...state.searchResults, ...searchResults],
        searchResultsLastCompleteChange: state.searchResultsLastCompleteChange + Number(isFirst),
      };
      const isRepeated = isFirst && state.answeredNumber === answer.number;
      if (isRepeated) next.activeReference = findMarkedAgain(state, next);
      else if (isFirst) next.activeReference = firstMarked(state);
      const rows = getRows(next).length;
      // Where all results of a page are cited already, nothing in the list would ask for the next one.
      const needsMore = next.searchHasMore && rows === (isFirst ? 0 : getRows(state).length);
      next.shouldDisplayResultsPlaceholder = needsMore && rows === 0;
      return inTurn(
        () => ({ changes: next }),
        needsMore ? searchLoadMore() : keep,
        isRepeated && next.activeReference > 0 ? call('forceRowToView', next.activeReference) : keep,
      )(state);
    };

  return {
    /** Takes in what the host has changed. */
    updateProps(changed: Partial<HostValues>): Rule {
      const { citations, searchAnswer, searchResults, ...values } = changed;
      return inTurn(
        () => ({ changes: values }),
        takeCitations(citations),
        searchAnswer ? takeAnswer(searchAnswer, searchResults, values.searchStatus) : keep,
        // The host has dropped all results, though the text is still there: it is searched for once more.
        'searchAnswer' in changed && !searchAnswer
          ? (state) => (state.answeredNumber === state.searchNumber ? askForPage(1)(state) : {})
          : keep,
      );
    },

    clearCitations,
    clearSearch,
    clearResults,
    clearLookupResults: (): Rule => () => ({ changes: { lookupResults: [] }, calls: [['onClearLookup']] }),

    channelChange:
      (index: number, source: Source): Rule =>
      (state) => {
        const channel = activeChannelSelector(state);
        if (index === state.activeChannel || !channel) return {};
        const searchStatus = state.searchObject?.searchQuery ? 'loading' : 'ok';
        return inTurn(
          clearSearch(false, false),
          () => ({ changes: { searchStatus } }),
          call('onChannelChange', index),
          // The channel that is left.
          track(trackMapChannelChange[source][channel.searchType]),
        )(state);
      },

    chooseFile: () => inTurn(call('onChooseFile'), track('click-ui:citation-dialog:choose-file')),
    signIn: () => inTurn(call('onSignIn'), track('click-ui:citation-dialog:sign-in')),
    citationEditInReflorium: (citation: DocPub) =>
      inTurn(call('onEditInReflorium', citation), track('click-ui:citation-dialog:edit-reference')),
    citationOpenInReflorium: (citation: DocPub) =>
      inTurn(call('onOpenInReflorium', citation), track('click-link:citation-dialog:open-reflorium')),
    track,

    citationEdit,
    citationsReorder: (from: number, to: number): Rule =>
      inTurn(
        ({ citations, openCitation }) => ({
          changes: {
            citations: moveItem(citations, from, to),
            openCitation: getOpenCitationAfterReorder(openCitation, from, to),
          },
        }),
        passCitations,
      ),
    citationRemove:
      (index: number): Rule =>
      (state) => {
        const { citations, openCitation, view, searchResultsLastCompleteChange } = state;
        const removed = citations[index];
        const remove: Rule = () => ({
          changes: {
            citations: citations.toSpliced(index, 1),
            openCitation: getOpenCitationAfterRemoval(openCitation, index),
          },
        });
        const tracked = track('delete-citation');
        if (view === 'compact') {
          const renew: Rule = () => ({
            changes: {
              ...activeRow(0),
              searchResultsLastCompleteChange: searchResultsLastCompleteChange + 1,
            },
          });
          return inTurn(remove, renew, passCitations, tracked)(state);
        }
        const row = removed ? findRow(state, removed) : -1;
        return inTurn(remove, call('searchResetResultsCache', row), dialogSubmit(), tracked)(state);
      },
    citationToggle: (index: number, source: Source): Rule =>
      inTurn(
        ({ openCitation }) => ({ changes: { openCitation: openCitation === index ? null : index } }),
        (state) => {
          const open = state.openCitation === null ? undefined : state.citations[state.openCitation];
          return state.view === 'sidebar' && open ? scrollToReference(open)(state) : {};
        },
        track(`toggle-citation-details:${source === 'mouse' ? 'button' : 'keyboard-shortcut'}`),
      ),

    dialogSubmit,
    dialogClose: (source?: Source): Rule =>
      inTurn(
        clearCitations(),
        call('onClose'),
        source
          ? track(`cancel-citation-dialog:${source === 'mouse' ? 'button' : 'keyboard-shortcut'}`)
          : keep,
      ),

    referenceAdd,
    referenceActiveMove:
      (up = false): Rule =>
      (state) => {
        const row = state.activeReference + (up ? -1 : 1);
        const count = getRows(state).length + Number(state.searchHasMore);
        return row >= 0 && row < count ? { changes: activeRow(row) } : {};
      },
    referenceActiveSet:
      (row: number): Rule =>
      () => ({ changes: activeRow(row, 'mouse') }),
    scrollToReference,

    /** Opens the cite options panel: for one of the citations, or without an index for a result. */
    referenceOptions: (citation: DocPub, source: Source, index?: number): Rule =>
      inTurn(
        () => ({
          changes: {
            openCitation: null,
            shouldDisplayCitationOptions: true,
            citeOptionsCitation: { ...citation },
            citeOptionsCitationIndex: index,
            activeCitationOptionLineSource: source,
          },
        }),
        track('toggle-citation-details:keyboard-shortcut'),
      ),
    citeOptionsClose,
    citeOptionsUpdate:
      (options: CiteOptions): Rule =>
      ({ citeOptionsCitation: citation }) =>
        citation
          ? {
              changes: {
                citeOptionsCitation: {
                  ...citation,
                  _cite_options: { ...citation._cite_options, ...options },
                },
              },
            }
          : {},
    citeOptionsSave:
      (source: Source): Rule =>
      (state) => {
        const { citeOptionsCitation: citation, citeOptionsCitationIndex: index } = state;
        if (!citation) return {};
        const options = citation._cite_options;
        const save =
          typeof index !== 'number'
            ? referenceAdd({ citation }, source)
            : options
              ? citationEdit(index, options)
              : keep;
        return inTurn(save, citeOptionsClose())(state);
      },
    citeOptionsActiveLineMove:
      (up = false): Rule =>
      ({ activeCitationOptionLine }) => {
        const count = citationOptionLines.length;
        const line = (activeCitationOptionLine + (up ? count - 1 : 1)) % count;
        return { changes: { activeCitationOptionLine: line, activeCitationOptionLineSource: 'keyboard' } };
      },
    citeOptionsActiveLineSet:
      (line: number): Rule =>
      () => ({ changes: { activeCitationOptionLine: line, activeCitationOptionLineSource: 'mouse' } }),

    searchChange: (searchObject?: SearchObject) => beginSearch(searchObject),
    advancedSearchChange: (searchObject: SearchObject, advancedSearchType: OnlineSearchType) =>
      beginSearch(searchObject, { advancedSearchType }),
    searchLoadMore,
    searchLookup: (text: string, endpoints: LookupEndpoint[], searchType: OnlineSearchType) =>
      call('onChangeLookupSearch', text, endpoints, searchType),

    setModIsPressed:
      (isModPressed: boolean): Rule =>
      () => ({ changes: { isModPressed } }),
  };

  function scrollToReference(wanted: DocPub): Rule {
    return (state) => {
      const row = findRow(state, wanted);
      return row < 0 ? {} : { changes: activeRow(row) };
    };
  }
}

export type DialogRules = ReturnType<typeof createDialogRules>;
