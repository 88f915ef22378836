/** A function that works at the first of several calls, and again only after a pause of so many milliseconds. */
export function firstOfBurst<Values extends unknown[]>(
  work: (...values: Values) => void,
  pause: number,
): (...values: Values) => void {
  let last = Number.NEGATIVE_INFINITY;
  return (...values) => {
    const now = performance.now();
    const isFirst = now - last >= pause;
    last = now;
    if (isFirst) work(...values);
  };
}
