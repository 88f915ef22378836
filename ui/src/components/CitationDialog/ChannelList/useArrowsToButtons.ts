import { type RefObject, useEffect } from 'react';

const steps: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** Where there is no result to mark, the arrows lead from the field to the buttons that an element shows, and back. */
export function useArrowsToButtons(ref: RefObject<HTMLElement | null>, isInUse: boolean): void {
  useEffect(() => {
    const element = ref.current;
    if (!isInUse || !element) return;
    const getField = () => document.getElementById('advanced-search');
    const move = (event: KeyboardEvent) => {
      const step = steps[event.key];
      if (event.defaultPrevented || step === undefined) return;
      const stops = [getField(), ...element.querySelectorAll('button')];
      const place = stops.indexOf(document.activeElement as HTMLElement);
      const next = place < 0 ? undefined : stops[place + step];
      if (!next) return;
      event.preventDefault();
      next.focus();
    };
    // Whoever has pressed one goes on typing.
    const goBack = () => getField()?.focus();
    window.addEventListener('keydown', move);
    element.addEventListener('click', goBack);
    return () => {
      window.removeEventListener('keydown', move);
      element.removeEventListener('click', goBack);
    };
  }, [isInUse]);
}
