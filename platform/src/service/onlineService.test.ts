import { expect, test } from 'vitest';
import { startOnlineService } from './startOnlineService';

test('the search finds works by words, terms and pages, and looks up their authors, journals and publishers', async () => {
  const service = await startOnlineService();
  const ask = async (path: string) => (await fetch(`${service.address}/vexa/${path}`)).json();
  const titles = async (query: string) =>
    (await ask(`works?${query}`)).hits.map(({ title }: { title: string }) => title);
  try {
    expect(await titles('q=deep%20learn&match=pubtype:RF_BOOK')).toEqual(['Deep learning']);
    expect(await titles('q=&match=pubtype:ARTICLE&match=published.year:2011&match=source:pubmed')).toEqual([
      'Hallmarks of cancer: the next generation',
    ]);
    expect(await titles('q=&match=author_kw:Barabasi%2C%20Albert&match=journalfull.raw:Science')).toEqual([
      'Emergence of scaling in random networks',
    ]);
    expect(await ask('works?q=&from=20&size=20&match=pubtype:ARTICLE')).toMatchObject({
      hits: { length: 17 },
      total: 37,
    });
    expect(await ask('lookup/journal?q=plos')).toEqual({
      hits: [{ title: 'PLoS Medicine', abbr: 'PLoS Med', issn: '1549-1277' }],
    });
    expect(await ask('lookup/author?q=crick')).toEqual({ hits: [{ first: 'Francis H C', last: 'Crick' }] });
  } finally {
    await service.stop();
  }
});
