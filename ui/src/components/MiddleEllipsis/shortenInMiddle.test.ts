import { expect, test } from 'vitest';
import { shortenInMiddle } from './shortenInMiddle';

test('each pass takes one character from the middle and keeps the dots there', () => {
  const passes = ['abcdefghij'];
  while (passes.at(-1)) passes.push(shortenInMiddle(passes.at(-1) as string));
  expect(passes.slice(1)).toEqual([
    'abc...hij',
    'abc...ij',
    'ab...ij',
    'ab...j',
    'a...j',
    'a...',
    'a..',
    'a.',
    'a',
    '',
  ]);
});
