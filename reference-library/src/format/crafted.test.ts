import { findSlowTexts } from '@reflorium/platform/findSlowTexts';
import { expect, test } from 'vitest';
import { sharedLibrary } from '..';

const { ContextObject, MARC, PNX, TEI, Unixref, XMP } = sharedLibrary.format;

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
])('crafted texts cost %s no visible time', (_, read) => {
  expect(findSlowTexts(parts, 20_000, read)).toEqual([]);
});
