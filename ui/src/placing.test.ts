import { expect, test } from 'vitest';
import { type PlacingRule, placeBox } from './placing';

const view = { width: 600, height: 400 };
const box = { width: 200, height: 100 };
const menu: PlacingRule = { sides: ['bottom', 'top'], align: 'start', gap: 5 };
const anchorAt = (left: number, top: number) => ({ left, top, width: 60, height: 20 });

test.each<[string, [number, number], Partial<PlacingRule>, object]>([
  ['below while it fits', [50, 275], {}, { side: 'bottom', left: 50, top: 300 }],
  ['above one pixel further down', [50, 276], {}, { side: 'top', left: 50, top: 171 }],
  ['below when only that is allowed', [50, 350], { sides: ['bottom'] }, { side: 'bottom', top: 375 }],
  ['right edges lined up', [300, 10], { align: 'end' }, { left: 160 }],
  ['centred', [300, 10], { align: 'center' }, { left: 230, arrow: 100 }],
  [
    'back inside the window, arrow on the anchor',
    [0, 10],
    { align: 'center', keepInside: true },
    { left: 0, arrow: 30 },
  ],
  [
    'beside, where the preferred side has no room',
    [10, 200],
    { sides: ['left', 'right', 'left'], align: 'center' },
    { side: 'right', left: 75, top: 160, arrow: 50 },
  ],
])('%s', (_name, [left, top], rule, expected) => {
  expect(placeBox(anchorAt(left, top), box, view, { ...menu, ...rule })).toMatchObject(expected);
});
