import type { KeyboardEvent, RefObject } from 'react';

interface Focusable {
  focus(): void;
}

/** Key handlers for the first and the last element of a group, which keep Tab and Shift+Tab inside it. */
export function getKeyDownsForTrappedFocus(
  firstRef: RefObject<Focusable | null>,
  lastRef: RefObject<Focusable | null>,
) {
  const wrapTo = (ref: RefObject<Focusable | null>, backwards: boolean) => (event: KeyboardEvent) => {
    if ((event.key !== 'Tab' && event.keyCode !== 9) || event.shiftKey !== backwards) return;
    event.preventDefault();
    ref.current?.focus();
  };
  return {
    onFirstElementKeyDown: wrapTo(lastRef, true),
    onLastElementKeyDown: wrapTo(firstRef, false),
  };
}
