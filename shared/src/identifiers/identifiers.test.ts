import { expect, test } from 'vitest';
import { isSameIdentifier } from './identifiers';

test.each([
  ['doi', '10.1037//0022-A', '10.1037/0022-a', true],
  ['pmc', 'PMC3439153', '3439153', true],
  ['arxivid', '1207.7214v2', '1207.7214', true],
  ['arxivid', '1207.7214', '1207.7215', false],
  ['zbl', '1001.1', '1001.1', true],
] as const)('the %s %s and %s: the same? %s', (name, one, other, isSame) => {
  expect(isSameIdentifier(name, one, other)).toBe(isSame);
});
