import { expect, test } from 'vitest';
import { sortAlphaNumeric } from './sortAlphaNumeric';

test('names with numbers are sorted by them', () => {
  const names = ['10 Results', '007 notes', 'Folder 10', '7 notes', 'Folder 2', '2 Methods', '7 apples'];
  expect(names.sort(sortAlphaNumeric)).toEqual([
    '2 Methods',
    '7 apples',
    '7 notes',
    '007 notes',
    '10 Results',
    'Folder 2',
    'Folder 10',
  ]);
});
