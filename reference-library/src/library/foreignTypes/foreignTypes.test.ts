import type { Pub } from '@reflorium/shared';
import { expect, it } from 'vitest';
import {
  getBibtexMap,
  getInputTypeForPub,
  getOutputTypeForPub,
  type TypeInputFormat,
  type TypeOutputFormat,
} from '.';

it.each<[string, TypeInputFormat, object]>([
  ['JOUR', 'ris', { pubtype: 'RF_ARTICLE' }],
  ['MGZN', 'ris', { pubtype: 'RF_NEWS_ARTICLE', kind: 'Magazine Article' }],
  ['PHDT', 'ris', { pubtype: 'RF_THESIS', kind: 'Ph.D. Thesis' }],
  ['DBASE', 'ris', { pubtype: 'RF_COMPUTER_PROGRAM', kind: 'Database' }],
  ['ENCYC', 'ris', { pubtype: 'RF_ENCYCLOPEDIA_ARTICLE' }],
  ['MPCT', 'ris', { pubtype: 'RF_VIDEO' }],
  ['book', 'csl', { pubtype: 'RF_BOOK' }],
  ['article', 'csl', { pubtype: 'RF_UNPUBLISHED' }],
  ['webpage', 'csl', { pubtype: 'RF_WEBSITE' }],
  ['JOURNALARTICLE', 'zotero', { pubtype: 'RF_ARTICLE' }],
  ['constructor', 'constructor' as never, { pubtype: 'RF_MISC' }],
])('reads %s of %s', (name, format, expected) => {
  expect(getInputTypeForPub(name, format)).toEqual(expected);
});

it.each<[Pub, TypeOutputFormat | undefined, string | undefined]>([
  [{ pubtype: 'RF_THESIS', kind: 'Ph.D. Thesis' }, 'ris', 'THES'],
  [{ pubtype: 'RF_THESIS', kind: 'Ph.D. Thesis' }, 'biblatex', 'PHDTHESIS'],
  [{ pubtype: 'RF_NEWS_ARTICLE' }, 'csl', 'article-newspaper'],
  [{ pubtype: 'RF_WEBSITE', kind: 'Tweet' }, 'ris', 'ELEC'],
  [{ pubtype: 'RF_VIDEO', kind: 'Online Video' }, 'csl', 'webpage'],
  [{ pubtype: 'RF_LETTER' }, 'ris', undefined],
  [{ pubtype: 'RF_LETTER' }, 'openxml', 'Misc'],
  [{ pubtype: 'RF_BOOK' }, undefined, undefined],
])('writes %o for %s', (pub, format, expected) => {
  expect(getOutputTypeForPub(pub, format)).toBe(expected);
});

it('knows which types a BibTeX entry may be', () => {
  expect(getBibtexMap().get('ARTICLE')).toEqual(['RF_ARTICLE', 'RF_PREPRINT', 'RF_NEWS_ARTICLE']);
});
