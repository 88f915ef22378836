import { autoClean } from '../src/library/autoClean';

/** Times the clean-up of imported references. Twice as many must take about twice as long. */
const surnames = ['Smith', 'MÜLLER', 'van den Berg', "O'Brien", 'García-Molina', 'Chen'];

const imported = (count: number) =>
  Array.from({ length: count }, (_, place) => ({
    pubtype: 'RF_ARTICLE' as const,
    title: `On the <i>long</i> title of reference ${place} &amp; its meaning.`,
    author: surnames.slice(place % 4).map((name, at) => `${name}, J.${at}.`),
    journal: 'Journal of Things',
    volume: `Vol. ${place % 90}`,
    number: `no. ${place % 12}`,
    pages: `pp. ${1000 + place} -- 99`,
    year: 1950 + (place % 70),
    month: 'Mar.',
    doi: `https://doi.org/10.1000/${place}`,
    url: `http://www.site.com/article/${place}`,
    abstract: 'A result that was found with a method that is described. '.repeat(25),
    keywords: ['one', 'two'],
  }));

for (const count of [10_000, 10_000, 20_000]) {
  const pubs = imported(count);
  const start = performance.now();
  for (const pub of pubs) autoClean(pub as object);
  console.log(`${(performance.now() - start).toFixed(0).padStart(6)} ms  ${count} references`);
}
