import { useEffect, useLayoutEffect, useRef } from 'react';

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>;

const modifiers = new Set(['Alt', 'AltGraph', 'Control', 'Meta', 'Shift']);

/** Does in a field what a key would have done there. */
function press(field: HTMLInputElement, key: Key): void {
  const event = new KeyboardEvent('keydown', { ...key, bubbles: true, cancelable: true });
  if (!field.dispatchEvent(event) || key.ctrlKey || key.metaKey) return;
  if (key.key === 'Backspace') document.execCommand('delete');
  else if (key.key.length === 1) document.execCommand('insertText', false, key.key);
}

/**
 * A window has the keys before its page has drawn the field that they are for, above all when it opens for the first time.
 * They are kept until then.
 */
export function useEarlyKeys(isThere: boolean): void {
  const early = useRef<Key[] | undefined>(undefined);
  useEffect(() => {
    if (isThere) return;
    // What comes before the window has the keys anew was typed while it closed.
    const begin = () => {
      early.current = [];
    };
    const end = () => {
      early.current = undefined;
    };
    const keep = (event: KeyboardEvent) => {
      if (event.isComposing || modifiers.has(event.key)) return;
      // A second Escape would close the view that comes next, and end what was begun in this one.
      event.preventDefault();
      event.stopPropagation();
      const { key, code, ctrlKey, metaKey, altKey, shiftKey } = event;
      if (!event.repeat) early.current?.push({ key, code, ctrlKey, metaKey, altKey, shiftKey });
    };
    window.addEventListener('focus', begin);
    window.addEventListener('blur', end);
    window.addEventListener('keydown', keep, true);
    return () => {
      window.removeEventListener('focus', begin);
      window.removeEventListener('blur', end);
      window.removeEventListener('keydown', keep, true);
    };
  }, [isThere]);

  // The new content has given the focus to its field by now.
  useLayoutEffect(() => {
    const keys = early.current ?? [];
    early.current = undefined;
    if (!isThere) return;
    for (const key of keys) {
      // Nobody presses a button that is still to come.
      if (document.activeElement instanceof HTMLInputElement) press(document.activeElement, key);
    }
  }, [isThere]);
}
