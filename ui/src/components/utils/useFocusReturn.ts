import { type FocusEvent, type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * Gives the keyboard back to where it was before somebody went into an element, when what they press there goes away
 * with the press. The element needs the handler that this returns.
 */
export function useFocusReturn(elementRef: RefObject<Element | null>) {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => () => {
    if (!elementRef.current?.contains(document.activeElement)) return;
    // Now it is still there.
    queueMicrotask(() => {
      if (document.activeElement === document.body && before.current instanceof HTMLElement)
        before.current.focus();
    });
  });
  return ({ relatedTarget }: FocusEvent) => {
    if (!elementRef.current?.contains(relatedTarget)) before.current = relatedTarget;
  };
}
