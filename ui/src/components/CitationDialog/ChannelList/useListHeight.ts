import { type RefObject, useLayoutEffect, useState } from 'react';

/** Pixels, or how many of them follow from the height of all else that the page shows. */
export type ListHeight = number | ((rest: number) => number);

/** The greatest height of a list that gives way when something else on the page needs room. */
export function useListHeight(
  listRef: RefObject<HTMLElement | null>,
  height: ListHeight | undefined,
): number | undefined {
  const isMeasured = typeof height === 'function';
  const [measured, setMeasured] = useState(() => (isMeasured ? height(0) : undefined));

  const measure = () => {
    if (!isMeasured || !listRef.current) return;
    setMeasured(height(document.body.offsetHeight - listRef.current.clientHeight));
  };
  // After each change of the dialog, before it is seen.
  useLayoutEffect(measure);
  // An abstract may open, or a line break.
  useLayoutEffect(() => {
    if (!isMeasured) return;
    const observer = new ResizeObserver(measure);
    observer.observe(document.body);
    return () => observer.disconnect();
  }, [height]);

  return isMeasured ? measured : height;
}
