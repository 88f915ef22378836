import { createContext, useContext } from 'react';

export type ItemId = string | number;

/** What is known of a dragged item from the start. */
export interface Grip {
  id: ItemId;
  startIndex: number;
  width: number;
  /** Where in the item the pointer took hold of it. */
  grabbedAt: { x: number; y: number };
}

/** What the pointer may be over: an item, or the empty rest after the last one. */
export interface Target {
  index: number;
  isRest: boolean;
}

export const isTarget = (data: object): data is Target => 'index' in data && 'isRest' in data;

interface ReorderState {
  /** Tells the items of one list from those of others. */
  area: symbol;
  draggedId: ItemId | undefined;
}

export const ReorderContext = createContext<ReorderState | undefined>(undefined);

export function useReorderState(): ReorderState {
  const state = useContext(ReorderContext);
  if (!state) throw new Error('An item to reorder is drawn outside of its list.');
  return state;
}
