import type { Pub } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { addXref, collectLinks, getCitedByLink, getSupportedRefDriver, links } from '.';

test('links come in the order of preference, each once', () => {
  const pub: Pub = {
    doi: '10.1000/a',
    pmid: '12',
    arxivid: '2001.00001',
    zbl: '1.2',
    url: [
      'http://site.com/a.pdf',
      ' http://site.com/page ',
      'http://site.com/fulltext/1',
      'http://www.ncbi.nlm.nih.gov/pubmed/12',
      'https://arxiv.org/pdf/2001.00001v2',
      '/relative.com',
      'see the paper',
    ],
  };
  expect(links(pub)).toEqual([
    'http://dx.doi.org/10.1000/a',
    'http://site.com/fulltext/1',
    'http://site.com/page',
    'http://site.com/a.pdf',
    'https://www.ncbi.nlm.nih.gov/pubmed/12',
    'http://arxiv.org/abs/2001.00001',
    'https://zbmath.org/?q=an:1.2',
  ]);
  expect(links({ url: ['http://a.com', 'https://doi.org/10.1000/b'] })[0]).toBe('https://doi.org/10.1000/b');
  expect(links(Object.freeze({ url: Object.freeze(['http://a.com']) as string[] }))).toEqual([
    'http://a.com',
  ]);
});

test('links as they are shown', () => {
  const names = (pub: Pub) => collectLinks(pub).map(({ name, type }) => `${name} ${type}`);
  const pmc = 'https://www.ncbi.nlm.nih.gov/pmc/articles/PMC1';
  expect(names({ doi: '10.1000/a', url: ['http://a.com'] })).toEqual(['Website website']);
  expect(names({ pmid: '1', url: [pmc, 'http://a.com'] })).toEqual(['Website website', 'PubMed db']);
  expect(names({ url: [pmc] })).toEqual(['PMC db']);
  expect(
    collectLinks({
      citedByLink: 'http://c.com',
      source: { pdf_web_url: 'http://a.com/a.pdf' },
      patent_number: '7123456 B2',
      issuing_authority: 'US',
      xref: [
        { type: 'erratumin', pmid: '3' },
        { type: 'CommentIn', pmid: '4' },
        { type: 'commentin', pmid: '5' },
        { type: 'cites', pmid: '6' },
      ],
    }),
  ).toEqual([
    { url: 'http://www.google.com/patents/7123456', name: 'Google Patents', type: 'website' },
    { url: 'http://c.com', name: 'Cited By', type: 'citedby' },
    { url: 'http://a.com/a.pdf', name: 'PDF', type: 'pdf' },
    { url: 'https://www.ncbi.nlm.nih.gov/pubmed/3', name: 'Erratum', type: 'xref' },
    {
      url: 'https://www.ncbi.nlm.nih.gov/pubmed?term=4[PMID] OR 5[PMID]',
      name: 'Commentary (2)',
      type: 'xref',
    },
  ]);
});

test('associated items are kept once, and citing works are searched by what identifies the record', () => {
  const pub: Pub = {};
  for (const item of [{ doi: '10.1/a' }, { doi: '10.1/a' }, { pmid: 7 }, { pmid: '7' }, {}]) {
    addXref(pub, { type: 'article', ...item });
  }
  expect(pub.xref).toHaveLength(3);

  expect(getCitedByLink({ doi: '10.1/a', gs_cluster_id: '5' })).toBe(
    'http://scholar.google.com/scholar?hl=en&lr=&num=30&cites=http://dx.doi.org/10.1/a',
  );
  expect(getCitedByLink({ patent_number: 'EP12', issuing_authority: 'EP' })).toMatch(/\.com\/12\.html$/);
  expect(getCitedByLink({})).toBeNull();
  expect(getSupportedRefDriver({ crawl_urls: ['http://a.com'] })).toBeUndefined();
});
