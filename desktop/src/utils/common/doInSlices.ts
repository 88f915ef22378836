/** How long one slice may keep everything else waiting, in ms. */
const SLICE = 15;

/** Does a piece of work for each value, and lets others have their turn in between. */
export async function doInSlices<Value>(
  values: Iterable<Value>,
  work: (value: Value) => Promise<void> | void,
  isWanted = () => true,
): Promise<void> {
  let start = performance.now();
  for (const value of values) {
    if (performance.now() - start > SLICE) {
      await new Promise((resolve) => setTimeout(resolve));
      start = performance.now();
    }
    if (!isWanted()) return;
    const done = work(value);
    if (done) await done;
  }
}
