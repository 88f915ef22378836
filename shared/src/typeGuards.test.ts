import { expect, test } from 'vitest';
import { isObject, isStringOrUndefined } from './typeGuards';

test('kinds of values', () => {
  expect([{}, null, [], 'a'].map(isObject)).toEqual([true, false, false, false]);
  expect([undefined, 'a', null].map(isStringOrUndefined)).toEqual([true, true, false]);
});
