import type { InfiniteScrollerHandle } from '../InfiniteScroller/InfiniteScroller';
import { createCitationMatcher, type IdentityLibrary } from './citationMatcher';
import { createDialogRules, type DialogRules } from './dialogRules';
import { type DialogCallbacks, type DialogState, defaultDialogState, type HostValues } from './dialogState';
import { createRowsSelector } from './resultRows';
import type { Call, ListCalls, Rule } from './rule';

/** What a dialog is made with. It keeps channels, view and callbacks for life. */
export interface DialogContainerProps extends Partial<HostValues>, DialogCallbacks {
  library: IdentityLibrary;
  channels: DialogState['channels'];
  view: DialogState['view'];
  searchObject?: DialogState['searchObject'];
}

/** Every rule as something to call. */
type Operations = { [Name in keyof DialogRules]: (...values: Parameters<DialogRules[Name]>) => void };

export interface DialogStateContainer extends Operations, ListCalls {
  getState(): DialogState;
  /** Calls back after each change. */
  subscribe(listener: () => void): () => void;
  getRows(): ReturnType<ReturnType<typeof createRowsSelector>>;
  searchSetRef(list: InfiniteScrollerHandle | null): void;
}

/** The state of one dialog, its rules, and the queue in which they take effect. */
export function createDialogStateContainer(props: DialogContainerProps): DialogStateContainer {
  const matcher = createCitationMatcher(props.library);
  const dialogResultRowsSelector = createRowsSelector(matcher);
  const rules = createDialogRules({ ...matcher, dialogResultRowsSelector });
  const { channels, view, searchObject, citations = [] } = props;
  let state: DialogState = {
    ...defaultDialogState,
    channels,
    view,
    searchObject,
    citations,
    activeChannel: props.activeChannel ?? 0,
    focus: props.focus ?? false,
    isAnonymousMode: props.isAnonymousMode ?? false,
    isUpdatingCitation: props.isUpdatingCitation ?? citations.length > 0,
    // An answer to an earlier dialog must not count for this one.
    searchNumber: Date.now(),
  };

  const listeners = new Set<() => void>();
  let list: InfiniteScrollerHandle | null = null;
  const listCalls: ListCalls = {
    searchResetResultsCache: (row) => list?.resetRowHeightCache(row),
    // The list may only now be drawn with that row.
    forceRowToView: (row) => void setTimeout(() => list?.scrollToRow(row)),
  };
  const callables = { ...props, ...listCalls };

  function makeCall([name, ...values]: Call): void {
    (callables[name] as (...values: unknown[]) => void)(...values);
  }

  const queue: Rule[] = [];
  let isRunning = false;

  /**
   * Everything that follows from an event is done before the next one comes. What a host does in answer, such as
   * handing back new values, takes effect behind what was asked for before.
   */
  function apply(rule: Rule): void {
    queue.push(rule);
    if (isRunning) return;
    isRunning = true;
    try {
      for (let next = queue.shift(); next; next = queue.shift()) {
        const { changes, calls = [] } = next(state);
        if (changes) {
          state = { ...state, ...changes };
          for (const listener of listeners) listener();
        }
        for (const one of calls) makeCall(one);
      }
    } finally {
      isRunning = false;
    }
  }

  const operations = Object.fromEntries(
    Object.entries(rules).map(([name, makeRule]) => [
      name,
      (...values: unknown[]) => apply((makeRule as (...values: unknown[]) => Rule)(...values)),
    ]),
  ) as Operations;

  return {
    ...operations,
    ...listCalls,
    getState: () => state,
    getRows: () => dialogResultRowsSelector(state),
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    searchSetRef(handle) {
      list = handle;
    },
  };
}
