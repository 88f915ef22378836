import { expect, test } from 'vitest';
import { type Rectangle, shapeOf } from './windowShape';

/** Draws the upper left corner of a shape. */
function draw(shape: readonly Rectangle[], size: number): string[] {
  const isIn = (column: number, row: number) =>
    shape.some(([x, y, width, height]) => column >= x && column < x + width && row >= y && row < y + height);
  return Array.from({ length: size }, (_, row) =>
    Array.from({ length: size }, (_column, column) => (isIn(column, row) ? '#' : '.')).join(''),
  );
}

test('a window is cut to its card with round corners and a thin edge, at any scale', () => {
  const card = { x: 3, y: 2, width: 20, height: 20, radius: 3 };
  expect(draw(shapeOf([card], 1), 6)).toEqual(['......', '...###', '..####', '..####', '..####', '..####']);
  const plain = { ...card, radius: 0 };
  expect([shapeOf([plain], 1), shapeOf([plain], 1.5)]).toEqual([[[2, 1, 22, 22]], [[3, 2, 33, 32]]]);
});
