import type { MouseEvent, SyntheticEvent } from 'react';

/** Keeps a combobox or a list of chosen items from answering an event. */
export function preventDownshift({ nativeEvent }: SyntheticEvent): void {
  Object.assign(nativeEvent, { preventDownshiftDefault: true });
}

/** For the mouse moves of a list's rows: one that comes to lie under a resting pointer isn't pointed at. */
export function ignoreRestingPointer(event: MouseEvent): void {
  if (event.movementX === 0 && event.movementY === 0) preventDownshift(event);
}
