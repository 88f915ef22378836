import type { Pub } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { sharedLibrary } from '..';

const { Bibtex, CSL, EndNote, ISI, PubMedNBIB, RefWorks, Ris } = sharedLibrary.format;

const bibtex = `@article{smith, title = {The {DNA} of {\\'E}tudes -- a Survey}, author = {Smith, John and M{\\"u}ller, Max},
  journal = {Journal of Things}, year = 2020, month = may, number = {3}, pages = {12--15}}`;

const ris = `TY  - JOUR
TI  - The DNA of Études – a survey.
AU  - Smith, J.
AU  - Müller, M.
T2  - Journal of Things
PY  - 2020
IS  - 3
SP  - 12
EP  - 15
ER  - `;

const csl = {
  type: 'article-journal',
  title: 'The DNA of Études – a survey',
  author: [
    { family: 'Smith', given: 'John' },
    { family: 'Müller', given: 'Max' },
  ],
  'container-title': 'Journal of Things',
  issued: { 'date-parts': [[2020, 5]] },
  issue: 3,
  page: '12-15',
};

const endNote = `%0 Journal Article
%T The DNA of Études – a survey
%A Smith, John
%A Müller, Max
%J Journal of Things
%D 2020
%8 May
%N 3
%P 12-15`;

const endNoteXml = `<xml><records><record><ref-type name="Journal Article">17</ref-type>
  <contributors><authors><author>Smith, John</author><author>Müller, Max</author></authors></contributors>
  <titles><title><style face="normal">The DNA of Études – a survey</style></title><secondary-title>Journal of Things</secondary-title></titles>
  <pages>12-15</pages><number>3</number><dates><year>2020</year></dates></record></records></xml>`;

const medline = `PMID- 1234567
DP  - 2020 May
TI  - The DNA of Études – a survey.
FAU - Smith, John
AU  - Smith J
FAU - Müller, Max
AU  - Müller M
JT  - Journal of Things
IP  - 3
PG  - 12-5
PT  - Journal Article`;

const webOfScience = `PT J
AU Smith, J
   Müller, M
TI The DNA of Études –
   a survey
SO Journal of Things
PY 2020
PD MAY
IS 3
BP 12
EP 15
ER`;

const refWorks = `RT Journal Article
T1 The DNA of Études – a survey
A1 Smith,John
A1 Müller,Max
JF Journal of Things
YR 2020
IS 3
SP 12
OP 15`;

test('one work is known as the same in every format', () => {
  const records = [
    Bibtex.syncRead(bibtex),
    Ris.syncRead(ris),
    CSL.syncRead(csl),
    EndNote.syncRead(endNote),
    EndNote.syncRead(endNoteXml),
    PubMedNBIB.syncRead(medline),
    ISI.syncRead(webOfScience),
    RefWorks.syncRead(refWorks),
  ].flat();
  expect(new Set(records.map(({ dup_sha1 }) => dup_sha1)).size).toBe(1);
  for (const record of records) {
    expect(record).toMatchObject({
      pubtype: 'RF_ARTICLE',
      issue: '3',
      pages: '12-15',
      published: { year: '2020' },
    });
  }
  expect(records.map(({ source }) => source?.format)).toEqual([
    ...['Bibtex', 'RIS', 'Abstract Reader', 'EndNote', 'EndNote', 'Abstract Reader', 'ISI', 'RefWorks'],
  ]);
});

test('pages turn blanks into no-break ones', () => {
  const texts = [ris, endNote, medline, webOfScience, refWorks].map((text) => text.replaceAll(' ', '\u00a0'));
  const records = [Ris, EndNote, PubMedNBIB, ISI, RefWorks].map(
    (reader, at) => reader.syncRead(texts[at])[0],
  );
  for (const record of records) {
    const { pubtype, author, journal, pages } = record!;
    expect([pubtype, author?.map(({ last }) => last), journal?.replaceAll('\u00a0', ' '), pages]).toEqual([
      ...['RF_ARTICLE', ['Smith', 'Müller'], 'Journal of Things', '12-15'],
    ]);
  }
});

test('a title with braces that are meant as such has the same keys in every format', () => {
  const [read] = Ris.syncRead('TY  - JOUR\nTI  - The set {1, 2}\nAU  - Doe, Jane\nER  - ');
  const [same] = Bibtex.syncRead('@article{a, title = {The set \\{1, 2\\}}, author = {Doe, Jane}}');
  expect(read).toMatchObject({ title: same!.title, sha1: same!.sha1, dup_sha1: same!.dup_sha1 });
});

test('a record is written whatever its fields hold', () => {
  const odd = {
    ...{
      author: ['a', null],
      editor: 5,
      url: '',
      keywords: ['a'],
      attachments: '',
      accessed: null,
      note: true,
    },
    ...{ pubtype: 'RF_ARTICLE', title: 'A', volume: 7 },
  } as unknown as Pub;
  for (const format of [Bibtex, Ris]) {
    expect(format.syncRead(format.write(odd))[0]).toMatchObject({ title: 'A', volume: '7' });
  }
});

test('the readers are on the library object', () => {
  const text = Ris.write(CSL.syncRead(csl)) as string;
  expect(sharedLibrary.format.AbstractReader.guessFormat(text)).toBe('Ris');
  const progress: number[] = [];
  Ris.on('progress', (event: { progress: number }) => progress.push(event.progress));
  expect(Ris.syncRead(text)[0]?.title).toBe(csl.title);
  expect(progress).toEqual([0]);
  expect([Ris, Bibtex, CSL].every((reader) => reader.canRead() && reader.canWrite())).toBe(true);
});
