export type ReorderDirection = 'horizontal' | 'vertical';

/**
 * Whether the pointer is far enough in an item of the list for the dragged one to take its place. `share` is the part
 * of the item's length that the pointer has to cross, from the side on which it comes in.
 */
export function hasCrossed(pointer: number, start: number, length: number, share: number, forwards: boolean) {
  return forwards ? pointer >= start + length * share : pointer <= start + length * (1 - share);
}

/** The value between two bounds. Where they cross, the upper one holds. */
export const putInBounds = (value: number, lower: number, upper: number) =>
  Math.min(Math.max(value, lower), upper);

/** The list with one item at another place. */
export const moveItem = <T>(list: readonly T[], from: number, to: number): T[] =>
  list.toSpliced(from, 1).toSpliced(to, 0, ...list.slice(from, from + 1));
