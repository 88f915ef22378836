import { createSearchObject, type SearchObject } from '../AdvancedSearch/searchObject';
import { activeChannelSelector } from './dialogSelectors';
import type { DialogState } from './dialogState';

/**
 * What a key was pressed for before the results of the typed text had come. Enter behind "darwin", Enter behind "wallace" and
 * one more Enter are "cite", "cite" and "insert", whose turns come one after the other:
 *
 *   no steps ──Enter, while an answer is awaited──▶ the first text is searched for ◀──its work is cited, and more wait──┐
 *      ▲                                               │  │                                                             │
 *      ├──nothing found, a failure, another tab: all text is back in the field, and no key counts any more──┘  └────────┘
 *      └──the last work is cited, or all are inserted
 */
export type TypedStep =
  { type: 'cite' | 'cite special'; searchObject: SearchObject; rowsAhead: number } | { type: 'insert' };

type TypedState = Pick<DialogState, 'typedAhead' | 'searchObject'>;

/**
 * In the library the field is free for the next text at once. Online, where an answer may take seconds, the text stays, and a
 * change of it takes the key back.
 */
export const freesField = (state: DialogState) =>
  state.view === 'compact' && activeChannelSelector(state)?.searchType === 'library';

const getTyped = (steps: readonly TypedStep[]): SearchObject[] =>
  steps.flatMap((step) => (step.type === 'insert' ? [] : step.searchObject));

/** What is searched for. The field may hold a later text by now. */
export const getSearchedObject = ({ typedAhead, searchObject }: TypedState): SearchObject | undefined =>
  getTyped(typedAhead.slice(0, 1))[0] ?? searchObject;

/** Once the works are there that are still searched for, the citation is inserted. */
export const noteInsert = ({ typedAhead }: TypedState): Partial<DialogState> =>
  typedAhead.at(-1)?.type === 'insert' ? {} : { typedAhead: [...typedAhead, { type: 'insert' }] };

/** An arrow key is for the results of the text in the field, which are still to come. */
export const noteMove = (state: DialogState, up: boolean): Partial<DialogState> =>
  freesField(state) ? { rowsAhead: Math.max(0, state.rowsAhead + (up ? -1 : 1)) } : {};

/** How far down the results that come next the user has gone already. */
export function getRowsAhead({ typedAhead: [step], rowsAhead }: DialogState): number {
  return step && step.type !== 'insert' ? step.rowsAhead : rowsAhead;
}

/** Notes a key for which there is nothing to take yet. */
export function noteStep(state: DialogState, type: 'cite' | 'cite special'): Partial<DialogState> {
  const { typedAhead, searchObject, rowsAhead } = state;
  // Its panel, which the first one opens, has no use for another.
  if (type === 'cite special' && typedAhead.at(-1)?.type === type) return {};
  const isText = typedAhead.length === 0 || (freesField(state) && searchObject?.plainText);
  if (isText && searchObject) {
    const steps = [...typedAhead, { type, searchObject, rowsAhead }];
    return freesField(state)
      ? { typedAhead: steps, searchObject: undefined, rowsAhead: 0 }
      : { typedAhead: steps };
  }
  return type === 'cite' && typedAhead.length > 0 ? noteInsert(state) : {};
}

/** The user goes on to the options of the last work, which is still being searched for. */
export function noteOptions(state: DialogState, index: number): Partial<DialogState> {
  const { typedAhead, citations } = state;
  const last = typedAhead.at(-1);
  const isLast = index === citations.length + typedAhead.length - 1;
  if (!freesField(state) || !isLast || last?.type !== 'cite') return {};
  return { typedAhead: [...typedAhead.slice(0, -1), { ...last, type: 'cite special' }] };
}

/** Puts all text back into the field, to be changed there, and forgets the keys. */
export function takeBack(state: DialogState): Partial<DialogState> {
  if (state.typedAhead.length === 0) return {};
  if (!freesField(state)) return { typedAhead: [] };
  const later = state.searchObject?.plainText ? [state.searchObject] : [];
  const typed = [...getTyped(state.typedAhead), ...later];
  const text = typed.map(({ plainText }) => plainText).join(' ');
  const searchObject = typed.length === 1 ? typed[0] : { ...createSearchObject(text), searchQuery: text };
  const rowsAhead = typed.length === 1 ? getRowsAhead(state) : 0;
  return { typedAhead: [], searchObject, rowsAhead, returnsText: true };
}
