/**
 * Calls back whenever something may have moved an anchor or the box beside it: scrolling of anything, and a new size
 * of the window or of one of the elements. The answer ends it.
 */
export function watchPlaces(update: () => void, ...elements: readonly (Element | null)[]): () => void {
  const observer = new ResizeObserver(update);
  for (const element of elements) if (element) observer.observe(element);
  window.addEventListener('resize', update);
  window.addEventListener('scroll', update, true);
  return () => {
    observer.disconnect();
    window.removeEventListener('resize', update);
    window.removeEventListener('scroll', update, true);
  };
}
