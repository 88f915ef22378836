import type { Ref } from 'react';

/** One ref that hands its element to several. */
export const shareRef =
  <T>(...refs: readonly (Ref<T> | undefined)[]) =>
  (element: T | null) => {
    for (const ref of refs) {
      if (typeof ref === 'function') ref(element);
      else if (ref) ref.current = element;
    }
  };
