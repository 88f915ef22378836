import type { Pub } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { applySelectorMap, type SelectorMap } from './selectorMap';

const page = `<html><head><meta name="citation_author" content="Ann B. Poe"><meta name="citation_author" content="Bo Lee Kim">
<meta name="description" content="ABSTRACT. On air."><meta name="firstpage" content="5"></head><body>
<div class="short">Abstract: Air</div><div class="long"><h2>Abstract</h2><p>Background: air.</p></div><p class="long"> More.</p>
<i class="named">Abstraction in art</i><b>One</b><b>Two</b><u> </u></body></html>`;

test.each<[what: string, SelectorMap, Pub & Record<string, unknown>, object]>([
  ['a missing abstract is filled in', { abstract: '.short' }, {}, { abstract: 'Air' }],
  ['one that is there stays', { abstract: '.short' }, { abstract: 'own' }, { abstract: 'own' }],
  ['but not by force', { abstract: '.short', force: ['abstract'] }, { abstract: 'own' }, { abstract: 'Air' }],
  ['force needs something', { abstract: 'u', force: ['abstract'] }, { abstract: 'own' }, { abstract: 'own' }],
  [
    'the longest abstract counts, whole',
    { abstract: ['.short', '.long', '[name=description]'] },
    {},
    { abstract: 'Background: air. More.' },
  ],
  ['a tag says it', { abstract: '[name=description]' }, {}, { abstract: 'On air.' }],
  ['a word is no label', { abstract: '.named' }, {}, { abstract: 'Abstraction in art' }],
  ['other fields take the first', { journal: 'b', title: 'h9' }, {}, { journal: 'One' }],
  ['a list that is empty is filled in', { language: 'b' }, { language: '' }, { language: 'One' }],
  [
    'authors come from tags',
    { author: '[name=citation_author]' },
    {},
    {
      author: [
        { first: 'Ann', last: 'Poe' },
        { first: 'Bo', last: 'Lee' },
      ],
    },
  ],
  ['what is true of the site is written', { replace: { issn: '1' } }, { issn: '2' }, { issn: '1' }],
  [
    'pages and year are put together',
    { firstpage: '[name=firstpage]' },
    { lastpage: '9', publication_date: '2019/04/01' },
    {
      firstpage: '5',
      lastpage: '9',
      publication_date: '2019/04/01',
      pages: '5-9',
      published: { year: '2019' },
    },
  ],
])('%s', (_what, map, record, expected) => {
  expect(applySelectorMap({ ...record }, page, map)).toEqual(expected);
  // The map serves the next page of the site as well.
  expect(applySelectorMap({ ...record }, page, map)).toEqual(expected);
});
