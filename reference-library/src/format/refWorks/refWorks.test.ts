import type { Pub } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { sharedLibrary } from '../..';

const { AbstractReader, RefWorks } = sharedLibrary.format;

const toXml = (text: string) =>
  `<refworks><reference>${text
    .split('\n')
    .map((line) =>
      line.replace(
        /^(\w+) (.*)$/,
        (_, tag, value) => `<${tag.toLowerCase()}>${value}</${tag.toLowerCase()}>`,
      ),
    )
    .join('\n')}</reference></refworks>`;

const article = `RT Journal Article
A1 Doe,Jane
A1 World Health Organization
T1 The genus 0RW1S34RfeSDcfkexd09rT2Cyphon1RW1S34RfeSDcfkexd09rT2 in Rome
JF Nature
YR 2002
FD Feb
SP 10
OP 19
K1 Neurons -- Synapses
K1 Cells
SN 0028-0836
LA English
DO see doi:10.1000/a/
ED http://a.org/1`;

test('a thesis that names no school has its publisher there', () => {
  const [thesis] = RefWorks.syncRead('RT Dissertation/Thesis\nT1 A\nPB MIT\nYR 2002');
  expect(thesis).toMatchObject({ pubtype: 'RF_THESIS', school: 'MIT' });
});

test('an article as text and as XML', () => {
  expect(AbstractReader.guessFormat(article)).toBe('RefWorks');
  for (const text of [article, article.replaceAll('\n', '\r\n'), toXml(article)]) {
    const records = RefWorks.syncRead(text);
    expect(records).toHaveLength(1);
    expect(records[0]).toMatchObject({
      pubtype: 'RF_ARTICLE',
      author: [{ last: 'Doe', first: 'Jane' }, { collective: 'World Health Organization' }],
      title: 'The genus <i>Cyphon</i> in Rome',
      journal: 'Nature',
      published: { year: '2002', month: '2' },
      pages: '10-19',
      keywords: 'Neurons; Synapses; Cells',
      issn: '0028-0836',
      language: 'en',
      doi: '10.1000/a',
      url: expect.arrayContaining(['http://a.org/1']),
    });
  }
});

test('CNKI has all pages in one tag and that of the volume small', () => {
  const text = `RT Journal Article
SR 1
A1 吴恩达;李飞飞;
T1 深度学习
JF 中国电化教育
YR 2018
IS 05
vo 48
OP 23-31+40
K1 教育;;智能;
DS CNKI
RT Conference Proceeding
T1 某会议论文
JF 会议论文集
OP 12`;
  expect(RefWorks.syncRead(text)).toMatchObject([
    {
      author: [{ collective: '吴恩达' }, { collective: '李飞飞' }],
      journal: '中国电化教育',
      published: { year: '2018' },
      volume: '48',
      issue: '5',
      pages: '23-31+40',
      keywords: '教育; 智能',
    },
    { pubtype: 'RF_CONFERENCE_PAPER', booktitle: '会议论文集', pages: '12' },
  ]);
});

test('types, and what their tags mean', () => {
  const cases: [text: string, read: object][] = [
    ['Book, Edited\nA1 Doe, J\nA2 Roe, K', { editor: [{ last: 'Doe' }], series_editor: [{ last: 'Roe' }] }],
    ['Book, Whole\nSN 3864903114 0727912771', { isbn: '9783864903113', isbn_alt: '9780727912770' }],
    ['Book, Whole\nLA Deutsch', { language: 'de' }],
    ['Newspaper Article\nYR 2002\nFD Mar 15', { month: '3', day: '15' }],
    ['Newspaper Article\nFD May\nYR c2002', { year: '2002', month: 'May' }],
    ['Newspaper Article\nYR 2002/05\nFD 28 Dec 2001', { year: '2002', month: '5' }],
    ['Book, Section\nIS 3\nJF A book', { pubtype: 'RF_BOOK_CHAPTER', chapter: '3', booktitle: 'A book' }],
    ['Patent\nIS US1\nVO 5', { patent_number: 'US1', application_number: '5' }],
    ['Journal Article\nSN 0028-0837\nT1 A\nT1 B', { issn: undefined, title: 'B' }],
    ['Journal Article\nAB One line\nand one more\nt1 A', { abstract: 'One line', title: undefined }],
    ['Journal Article\nOP 12\nSP 10', { startpage: '10', endpage: undefined }],
    ['Journal Article\nSP 10\nOP 10', { endpage: undefined }],
    ['journal article\nT1 A', { pubtype: 'RF_MISC' }],
    ['constructor\nVO 1', { pubtype: 'RF_MISC', volume: '1' }],
  ];
  for (const [text, read] of cases) {
    const [record] = RefWorks.doRead(`RT ${text}`);
    for (const [field, value] of Object.entries(read)) {
      const held = record?.[field as keyof Pub];
      if (typeof value === 'object') expect(held, text).toMatchObject(value);
      else expect(held, text).toBe(value);
    }
  }
});

test('a type begins each record', () => {
  const titles = (text: unknown) => RefWorks.doRead(text).map(({ title }) => title);
  expect(titles('T1 Before\nRT Map\nT1 A\n\nRT Map\nT1 B')).toEqual(['A', 'B']);
  expect([titles('<x><reference><t1>A</t1></reference></x>'), titles(''), titles(null)]).toEqual([
    [],
    [],
    [],
  ]);
});
