/** Runs a callback in the first frame after what the current task has changed was drawn. */
export function onNextFrame(callback: () => void): void {
  setTimeout(() => requestAnimationFrame(callback));
}
