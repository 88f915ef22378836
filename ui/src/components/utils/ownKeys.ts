import type { KeyboardEvent } from 'react';

/** What a key does where it was pressed. */
type KeyAction = (event: KeyboardEvent) => void;

/**
 * A key belongs to the innermost control that has a use for it: to an open select rather than to the dropdown around
 * it, and to that rather than to the modal. Controls claim it on its way down to the element that has the focus, where
 * the innermost comes last, and act on its way up. Shortcuts pass over claimed keys (`keyBinder`).
 */
const claims = new WeakMap<Event, KeyAction | null>();

export const isClaimed = (event: Event): boolean => claims.has(event);

/** For a control that sees to the key by itself. Call it while the key is on its way down. */
export const claimKey = ({ nativeEvent }: KeyboardEvent): void => void claims.set(nativeEvent, null);

/** Properties of an element that answers keys. `choose` gives what a key does there, if anything. */
export const ownKeys = <Target extends Element>(
  choose: (event: KeyboardEvent<Target>) => KeyAction | undefined,
) => ({
  onKeyDownCapture(event: KeyboardEvent<Target>) {
    // A key that changes a word being composed belongs to the input method.
    const action = event.nativeEvent.isComposing ? undefined : choose(event);
    if (action) claims.set(event.nativeEvent, action);
  },
  onKeyDown(event: KeyboardEvent<Target>) {
    const action = claims.get(event.nativeEvent);
    if (!action) return;
    claims.set(event.nativeEvent, null);
    action(event);
  },
});
