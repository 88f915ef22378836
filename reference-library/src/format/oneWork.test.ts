import { expect, test } from 'vitest';
import { sharedLibrary } from '..';

const { Bibtex, CSL, Ris } = sharedLibrary.format;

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

test('one work is known as the same in every format', () => {
  const records = [Bibtex.syncRead(bibtex), Ris.syncRead(ris), CSL.syncRead(csl)].flat();
  expect(new Set(records.map(({ dup_sha1 }) => dup_sha1)).size).toBe(1);
  for (const record of records) {
    expect(record).toMatchObject({
      pubtype: 'RF_ARTICLE',
      issue: '3',
      pages: '12-15',
      published: { year: '2020' },
    });
  }
  expect(records.map(({ source }) => source?.format)).toEqual(['Bibtex', 'RIS', 'Abstract Reader']);
});

test('a title with braces that are meant as such has the same keys in every format', () => {
  const [read] = Ris.syncRead('TY  - JOUR\nTI  - The set {1, 2}\nAU  - Doe, Jane\nER  - ');
  const [same] = Bibtex.syncRead('@article{a, title = {The set \\{1, 2\\}}, author = {Doe, Jane}}');
  expect(read).toMatchObject({ title: same!.title, sha1: same!.sha1, dup_sha1: same!.dup_sha1 });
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
