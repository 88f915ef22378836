import { findSlowTexts } from '@reflorium/platform/findSlowTexts';
import { expect, test } from 'vitest';
import { sharedLibrary } from '..';

const {
  Citavi,
  ContextObject,
  EMail,
  EndNote,
  HTML,
  ISI,
  JSONLD,
  MARC,
  Microdata,
  Ovid,
  PNX,
  ProQuest,
  PubMedNBIB,
  RefWorks,
  RSS,
  TEI,
  Unixref,
  XMP,
} = sharedLibrary.format;

/** A tagged text in which every tag has the same value. */
const tagged = (tags: string, text: string, between = ' ') =>
  tags
    .split(' ')
    .map((tag) => tag + between + text)
    .join('\n');

const parts = [
  ' ',
  ',',
  ';',
  ': ',
  '.',
  '/',
  '(',
  '[',
  '|',
  '$$U',
  '$$E',
  '1950',
  '1 ',
  '-',
  ' and ',
  ' / edited by',
  'a',
  '%2',
  '&',
  '<i>',
  '<sp>',
];

const toXml = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');

test.each<[string, (text: string) => unknown]>([
  [
    'ContextObject',
    (text) => ContextObject.doRead(`rft.au=${text}&rft.place=${text}&rft.date=${text}&rft_id=${text}`),
  ],
  [
    'PNX',
    (text) => {
      const texts = Object.fromEntries(
        ['au', 'pub', 'date', 'seriestitle', 'atitle', 'url', 'abstract'].map((name) => [name, [text]]),
      );
      return PNX.doRead({ pnx: { addata: texts } });
    },
  ],
  [
    'MARC',
    (text) =>
      MARC.doRead(
        ['100', '245', '260', '300', '022', '856'].map((tag) => `${tag} 10 |a${text}|c${text}`).join('\n'),
      ),
  ],
  [
    'Unixref',
    (text) =>
      Unixref.doRead(
        `<book><book_metadata><titles><title>${toXml(text)}</title></titles></book_metadata></book>`,
      ),
  ],
  [
    'TEI',
    (text) =>
      TEI.doRead(
        `<biblStruct><monogr><title level="m">${toXml(text)}</title><editor>${toXml(text)}</editor></monogr></biblStruct>`,
      ),
  ],
  [
    'XMP',
    (text) => XMP.doRead({ _metadata: { 'dc:creator': text, 'dc:title': text, 'dc:identifier': text } }),
  ],
  [
    'Citavi',
    (text) =>
      Citavi.doRead(`<CitaviExchangeData><References><Reference id="a"><Title>a</Title>
        ${['Date', 'Year', 'PageRange', 'PageCount', 'OnlineAddress'].map((name) => `<${name}>${toXml(text)}</${name}>`).join('')}
        </Reference></References></CitaviExchangeData>`),
  ],
  ['EndNote', (text) => EndNote.doRead(tagged('%0 %A %T %8 %U %K %@ %> %< %M', text))],
  [
    'EndNote as XML',
    (text) => EndNote.doRead(`<record><titles><title>${toXml(text)}</title></titles></record>`),
  ],
  [
    'EMail',
    (text) =>
      EMail.doRead(
        `From: Google Scholar Alerts <scholaralerts-noreply\n<h3><a href="${text}">${text}</a></h3><font color="#006621">${text}</font>`,
      ),
  ],
  [
    'RSS',
    (text) =>
      RSS.doRead(
        `<channel><title>${toXml(text)}</title><item>${['title', 'creator', 'description', 'extent', 'date', 'guid'].map((name) => `<${name}>${toXml(text)}</${name}>`).join('')}</item></channel>`,
      ),
  ],
  ['ISI', (text) => ISI.doRead(tagged('PT AU TI PD SN DE UR BN', text))],
  ['PubMedNBIB', (text) => PubMedNBIB.doRead(tagged('PMID FAU  TI   DP   IS   AID  ISBN', text, '- '))],
  [
    'HTML',
    (text) => {
      const names = [
        'author',
        'citation_author',
        'citation_title',
        'citation_date',
        'DC.identifier',
        'citation_isbn',
      ];
      const tags = [...names, 'og:title', 'og:site_name', 'citation_reference', 'citation_issn'];
      HTML.syncRead(tags.map((name) => `<meta name="${name}" content="A${toXml(text)}B">`).join(''));
    },
  ],
  [
    'JSONLD',
    (text) => {
      const names = ['name', 'author', 'datePublished', 'sameAs', 'isbn', 'url', 'inLanguage'];
      JSONLD.syncRead([
        { json: { '@type': 'Article', ...Object.fromEntries(names.map((name) => [name, text])) } },
      ]);
    },
  ],
  [
    'Microdata',
    (text) =>
      Microdata.syncRead(
        ['author', 'isbn', 'datePublished', 'url']
          .map((name) => `<p itemprop="${name}">${toXml(text)}</p>`)
          .join(''),
      ),
  ],
  [
    'Ovid and ProQuest',
    (text) => {
      const labels = ['Title', 'Author', 'Source', 'ISBN', 'DOI', 'Status', 'Publication date'];
      const write = (row: (label: string) => string) => labels.map(row).join('');
      const page = toXml(text);
      Ovid.syncRead(
        `<table class="citation-block">${write((label) => `<tr><th>${label}</th><td>${page}</td></tr>`)}</table>`,
      );
      const part = (name: string, value: string) =>
        `<div class="display_record_indexing_${name}">${value}</div>`;
      ProQuest.syncRead(write((label) => part('row', part('fieldname', label) + part('data', page))));
    },
  ],
  ['RefWorks', (text) => RefWorks.doRead(tagged('RT A1 T1 K1 SN DO ED NO', text))],
])('crafted texts cost %s no visible time', (_, read) => {
  expect(findSlowTexts(parts, 20_000, read)).toEqual([]);
});
