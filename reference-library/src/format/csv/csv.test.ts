import type { Pub } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { sharedLibrary } from '../..';

const { CSV } = sharedLibrary.format;

/** The cells of a table, row by row. */
function readTable(text: string): string[][] {
  const rows: string[][] = [[]];
  for (const [, cell, end] of text.matchAll(/"((?:[^"]|"")*)"([,\n])/g)) {
    rows.at(-1)!.push(cell!.replaceAll('""', '"'));
    if (end === '\n') rows.push([]);
  }
  return rows.slice(0, -1);
}

/** The cells of each record by their column. */
function write(...records: object[]) {
  const [header, ...rows] = readTable(CSV.write(records as Pub[]) as string);
  return { header, rows: rows.map((row) => Object.fromEntries(row.map((cell, at) => [header![at], cell]))) };
}

test('records of two types', () => {
  const article = {
    pubtype: 'RF_ARTICLE',
    title: 'On <i>E. coli</i>, "again"\nand again',
    author: [{ last: 'Doe', first: 'Jane', initials: 'J' }, { collective: 'WHO' }],
    published: { year: '2019', month: '5', day: '3' },
    journal: 'Nature',
    url: ['http://a.org/1', 'http://a.org/2'],
    labelsNamed: ['A', 'B'],
    sha1: 'x',
  };
  const { header, rows } = write(article, { pubtype: 'RF_BOOK', title: 'B', publisher: 'Press', edition: 0 });
  expect(header).toEqual([
    ...[
      'Item type',
      'Authors',
      'Title',
      'Journal',
      'Publication year',
      'Labels filed in',
      'Edition',
      'Publisher',
    ],
    ...['Date published', 'URLs'],
  ]);
  expect(rows).toEqual([
    {
      'Item type': 'Journal Article',
      Authors: 'Doe J,WHO',
      Title: 'On E. coli, "again"\nand again',
      Journal: 'Nature',
      'Publication year': '2019',
      'Labels filed in': 'A;B',
      Edition: '',
      Publisher: '',
      'Date published': '2019-05-03',
      URLs: 'http://a.org/1;http://a.org/2',
    },
    expect.objectContaining({ Title: 'B', Publisher: 'Press', Edition: '', Journal: '' }),
  ]);
});

test.each([
  ['=HYPERLINK("http://a.org")', '\'=HYPERLINK("http://a.org")'],
  ['@SUM(A1)', "'@SUM(A1)"],
  ['-5', '-5'],
  ['+1.5', '+1.5'],
  ['-5+cmd', "'-5+cmd"],
  ['A=B', 'A=B'],
])('%s is no formula', (volume, cell) => {
  expect(write({ pubtype: 'RF_ARTICLE', volume }).rows[0]?.Volume).toBe(cell);
});
