import type { Pub } from '@reflorium/shared';
import { cleanRecord, sharedLibrary } from '../src';

/** Times the exchange formats with references that have abstracts. Twice as many must take about twice as long. */
const { Bibtex, CSL, Ris } = sharedLibrary.format;

const names = ['Smith, John', 'M{\\"u}ller, Max', 'van den Berg, Jan', "O'Brien, Pat", "Garc{\\'i}a, Ana"];
const sentence = 'A result that was found with a method that is described in detail. ';

const entry = (place: number) => `@article{key${place},
  author   = {${[0, 1, 2].map((at) => names[(place + at) % names.length]).join(' and ')}},
  title    = {On the {DNA} of \\textit{E. coli} number ${place} \\& its meaning},
  journal  = {Journal of Things},
  year     = {${1950 + (place % 70)}},
  month    = may,
  volume   = {${place % 90}},
  number   = {${place % 12}},
  pages    = {${place}--${place + 12}},
  doi      = {10.1000/${place}},
  url      = {http://www.site.com/article/~x/${place}},
  abstract = {${sentence.repeat(12)}
    With $p<0.05$ and 30\\% more {\\'e}tudes.}
}

`;

function time<T>(what: string, work: () => T): T {
  const start = performance.now();
  const result = work();
  console.log(`${(performance.now() - start).toFixed(0).padStart(6)} ms  ${what}`);
  return result;
}

for (const count of [10_000, 10_000, 20_000]) {
  const text = Array.from({ length: count }, (_, place) => entry(place)).join('');
  console.log(`\n${count} references, ${(text.length / 1e6).toFixed(1)} MB of BibTeX`);
  const records: Pub[] = time('read BibTeX', () => Bibtex.doRead(text));
  time('clean the records', () => {
    for (const record of records) cleanRecord(record, 'Bibtex');
  });
  time('write BibTeX', () => Bibtex.doWrite(records));
  const ris = time('write RIS', () => Ris.doWrite(records));
  time('read RIS', () => Ris.doRead(ris));
  time('make CSL items', () => records.map((record) => CSL.doWrite(record, { noDataBackup: true })));
}
