import { type MouseEvent, useEffect, useState } from 'react';
import type { ShortcutMap, StopMiddleware } from '../Shortcuts/Shortcuts';
import { hasMoved } from '../utils/hasMoved';

/** The row after or before the active one. Both ends lead to the other; -1 is no row. */
export function moveActive(active: number, count: number, up: boolean): number {
  if (count === 0) return -1;
  if (up) return active <= 0 || active >= count ? count - 1 : active - 1;
  return active < 0 || active >= count - 1 ? 0 : active + 1;
}

/** The focus stays in the text field above the list. */
export const reachFromInput: StopMiddleware = (_event, element) =>
  element.tagName === 'INPUT' ? false : null;

export const FIELD_LIST_ID = 'advanced-search-list';

/** What screen readers are told of a row: the field names it as its active one. */
export const getOptionProps = (place: number, active: number) =>
  ({ id: `${FIELD_LIST_ID}-${place}`, role: 'option', 'aria-selected': place === active }) as const;

/** A list under the field that keys of the whole page move through while it is shown. */
export function useActiveList(
  count: number,
  onChoose: (place: number) => void,
  onMark: (option: string | undefined) => void,
) {
  const [active, setActive] = useState(-1);
  const [movedUp, setMovedUp] = useState(false);
  const marked = active >= 0 && active < count ? getOptionProps(active, active).id : undefined;
  useEffect(() => {
    onMark(marked);
    return () => onMark(undefined);
  }, [marked, onMark]);

  const take = (handle: () => void) => (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
    handle();
  };
  const move = (up: boolean) =>
    take(() => {
      setMovedUp(up);
      setActive((now) => moveActive(now, count, up));
    });
  const pointAt = (place: number) => (event: MouseEvent) => {
    if (hasMoved(event)) setActive(place);
  };
  const choose = () => {
    if (active >= 0 && active < count) onChoose(active);
  };
  const shortcuts: ShortcutMap = { down: move(false), up: move(true), enter: take(choose) };
  return { active, movedUp, pointAt, shortcuts };
}
