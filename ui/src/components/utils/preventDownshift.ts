import type { MouseEvent, SyntheticEvent } from 'react';
import { hasMoved } from './hasMoved';

/** Keeps a combobox or a list of chosen items from answering an event. */
export function preventDownshift({ nativeEvent }: SyntheticEvent): void {
  Object.assign(nativeEvent, { preventDownshiftDefault: true });
}

/** For the mouse moves of a list's rows. */
export function ignoreRestingPointer(event: MouseEvent): void {
  if (!hasMoved(event)) preventDownshift(event);
}
