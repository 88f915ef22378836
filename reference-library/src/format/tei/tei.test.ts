import type { Pub } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { sharedLibrary } from '../..';

const { TEI } = sharedLibrary.format;

const person = (first: string, last: string) =>
  `<author><persName><forename>${first}</forename><surname>${last}</surname></persName></author>`;

const work = (analytic: string, monogr: string, more = '') =>
  `<biblStruct><analytic>${analytic}</analytic><monogr>${monogr}</monogr>${more}</biblStruct>`;

const title = (title: string, level = 'a') => `<title level="${level}">${title}</title>`;

const read = (header: string, text = ''): Pub =>
  TEI.syncRead(`<TEI><teiHeader><fileDesc>${header}</fileDesc></teiHeader><text>${text}</text></TEI>`)[0]!;

test('a full text is read without the works that it cites', () => {
  const cited = work(
    person('Kim', 'Roe') + title('Cited'),
    `${title('Other', 'm')}<imprint><biblScope unit="volume">9</biblScope><publisher>Wiley</publisher></imprint>`,
    '<idno type="DOI">10.1/cited</idno>',
  );
  const own = work(
    `${person('J.P.2', 'O’Neill*')}${person('Ann', 'ann@site.com')}<author><persName><forename>Al</forename></persName></author>
      ${title('On things')}<ptr target="http://site.com/a"/><ptr target="site"/>`,
    `<title level="j" type="abbrev">J Things</title><imprint><date when="2011-03"/><biblScope unit="page" from="3" to="9"/></imprint>`,
    '<idno type="DOI">10.1/a</idno><idno type="ISSN">1234-5679</idno><idno type="eISSN">1234-5678</idno><idno type="PMID">x</idno>',
  );
  const record = read(`<titleStmt><title type="main">On</title></titleStmt>${own}`, cited.repeat(2));
  expect(record).toMatchObject({
    pubtype: 'RF_ARTICLE',
    title: 'On things',
    author: [{ first: 'J P', last: "O'Neill" }],
    journal: 'J Things',
    pages: '3-9',
    published: { year: '2011', month: '3' },
    doi: '10.1/a',
    issn: '1234-5679',
    url: ['http://site.com/a', 'http://dx.doi.org/10.1/a'],
  });
  expect(record.author).toHaveLength(1);
  for (const field of ['volume', 'publisher', 'issn_alt', 'pmid', 'booktitle'])
    expect(record).not.toHaveProperty(field);
});

const imprint = (inside: string) => `<imprint>${inside}</imprint>`;
const publisher = imprint('<publisher>Wiley</publisher>');

test.each([
  [
    title('One'),
    title('In: The Book', 'm') + publisher,
    { pubtype: 'RF_BOOK_CHAPTER', title: 'One', booktitle: 'The Book' },
  ],
  ['', title('The Book', 'm') + publisher, { pubtype: 'RF_BOOK', title: 'The Book' }],
  [title('One'), title('Things, Supplement 2', 'm'), { pubtype: 'RF_ARTICLE', booktitle: undefined }],
  [
    title('One'),
    title('Things', 'm') + imprint('<biblScope unit="volume">3</biblScope>'),
    { pubtype: 'RF_ARTICLE', journal: 'Things' },
  ],
  ['', title('Things', 'm') + imprint('<biblScope unit="page" from="1" to="2"/>'), { pubtype: 'RF_ARTICLE' }],
  [
    title('One'),
    `<title level="j" type="abbrev">Things</title><editor>Kim Roe, Jane Doe</editor>`,
    { pubtype: 'RF_BOOK_CHAPTER', booktitle: 'Things', editor: [{ last: 'Roe' }, { last: 'Doe' }] },
  ],
])('%s in %s', (analytic, monogr, expected) => {
  const record = read(work(analytic, monogr));
  expect({ booktitle: undefined, ...record }).toMatchObject(expected);
});

test('any other input gives an empty record or none', () => {
  expect([TEI.doRead('text')[0]?.title, TEI.doRead(null), TEI.doRead(5)]).toEqual([undefined, [], []]);
});
