import { expect, test } from 'vitest';
import { openGallery } from '../../test/openGallery';
import { hasCrossed, moveItem, putInBounds } from './reordering';

test.each([
  [149, 0.5, true, false],
  [150, 0.5, true, true],
  [150, 0.5, false, true],
  [151, 0.5, false, false],
  [125, 0.25, true, true],
  [124, 0.25, true, false],
  [175, 0.25, false, true],
  [176, 0.25, false, false],
])(
  'a pointer at %d in an item from 100 to 200, by %d, forwards %s: %s',
  (pointer, share, forwards, crossed) => {
    expect(hasCrossed(pointer, 100, 100, share, forwards)).toBe(crossed);
  },
);

test('items move over several places, and crossed bounds give the upper one', () => {
  expect([moveItem(['a', 'b', 'c'], 0, 2), moveItem(['a', 'b', 'c'], 2, 0)]).toEqual([
    ['b', 'c', 'a'],
    ['c', 'a', 'b'],
  ]);
  expect([putInBounds(5, 0, 3), putInBounds(-5, 0, 3), putInBounds(5, 9, 7)]).toEqual([3, 0, 7]);
});

test('an item dragged by the pointer changes places on its way, inside its list', async () => {
  await using gallery = await openGallery();
  const page = await gallery.show('Reorder');
  const place = async (text: string) => {
    const box = await page.getByText(text, { exact: true }).first().boundingBox();
    if (!box) throw new Error(`${text} isn't shown.`);
    return { ...box, middle: box.x + box.width / 2, height: box.height };
  };
  const names = () => page.locator('#Reorder [draggable]').allTextContents();
  const order = async () =>
    (await names())
      .slice(0, 5)
      .map((name) => name[0])
      .join('');

  const [darwin, wallace] = [await place('Darwin 1859'), await place('Wallace 1858')];
  const y = darwin.y + 10;
  await page.mouse.move(darwin.x + 10, y);
  await page.mouse.down();
  await page.mouse.move(wallace.middle - 5, y, { steps: 5 });
  await page.waitForTimeout(50);
  expect(await order()).toBe('DWHMH');
  await page.mouse.move(wallace.middle + 5, y, { steps: 5 });
  await expect.poll(order).toBe('WDHMH');

  // The copy stays in the box of the list, wherever the pointer goes.
  await page.mouse.move(5, 5, { steps: 5 });
  const copy = await place('Darwin 1859');
  const list = await page.locator('#Reorder [draggable]').first().locator('..').boundingBox();
  await expect.poll(async () => (await place('Darwin 1859')).x).toBe((list?.x ?? 0) + 2.5);
  expect(copy.y).toBe((list?.y ?? 0) + 2.5);
  await page.mouse.up();
  await page.locator('#ends', { hasText: /^true$/ }).waitFor();
  expect(await order()).toBe('WDHMH');
});
