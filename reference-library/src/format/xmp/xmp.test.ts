import { expect, test } from 'vitest';
import { sharedLibrary } from '../..';

const { XMP } = sharedLibrary.format;

const packet = (...descriptions: string[]) =>
  `<?xpacket begin="\uFEFF"?><x:xmpmeta><rdf:RDF>${descriptions.join('')}</rdf:RDF></x:xmpmeta><?xpacket end="w"?>`;

const describe = (elements: string, attributes = '') =>
  `<rdf:Description rdf:about="" ${attributes}>${elements}</rdf:Description>`;

const list = (name: string, ...items: string[]) =>
  `<${name}><rdf:Seq>${items.map((item) => `<rdf:li>${item}</rdf:li>`).join('')}</rdf:Seq></${name}>`;

test('properties are found as elements and as attributes of any description', () => {
  const creators = list('dc:creator', 'Jane Doe', 'Kim Roe');
  const text = packet(
    describe(`${list('dc:title', 'R&amp;amp;D &lt;i>now&lt;/i>', 'Heute')}${creators}${creators}`),
    describe('<dc:identifier>http://site.com/a</dc:identifier>', 'prism:volume="3" prism:startingPage="5"'),
    describe(
      '',
      'pdfx:doi="doi:10.1000/a" prism:coverDisplayDate="May 2011" pdfx:WPS-JOURNALDOI="10.1002/(ISSN)1234-5679"',
    ),
  );
  const [record] = XMP.syncRead(text);
  expect(record).toMatchObject({
    pubtype: 'RF_ARTICLE',
    title: 'R&D now',
    author: [{ last: 'Doe' }, { last: 'Roe' }],
    volume: '3',
    pages: '5',
    published: { year: '2011' },
    doi: '10.1000/a',
    issn: '1234-5679',
    url: ['http://site.com/a', 'http://dx.doi.org/10.1000/a'],
  });
  expect([record?.author?.length, record?.published?.month]).toEqual([2, undefined]);
  expect(XMP.readBasicPdfInfo(text)).toEqual({ source: { pdf_title: 'R&amp;D <i>now</i>' } });
});

test('a creator may stand there without a list', () => {
  for (const text of [describe('<dc:creator>Jane Doe</dc:creator>'), describe('', 'dc:creator="Jane Doe"')]) {
    expect(XMP.doRead(packet(text))[0]?.author).toMatchObject([{ last: 'Doe' }]);
  }
});

test.each([
  [['Jane Doe, Kim Roe and Al Poe'], ['Doe', 'Roe', 'Poe']],
  [['Smith, John'], ['Smith']],
  [
    ['Doe, Jane', 'Roe, Kim'],
    ['Doe', 'Roe'],
  ],
])('%j', (names, expected) => {
  const [record] = XMP.syncRead(packet(describe(list('dc:contributor', ...names))));
  expect(record?.author?.map(({ last, collective }) => last ?? collective)).toEqual(expected);
});

test('a plain dictionary of properties is read too', () => {
  const _metadata = {
    'dc:creator': 'Jane Doe',
    'prism:publicationdate': '2011-03-04',
    'dc:title': 5,
    'prism:issn': null,
  };
  expect(XMP.syncRead({ _metadata })[0]).toMatchObject({
    title: '5',
    author: [{ last: 'Doe' }],
    published: { year: '2011', month: '3', day: '4' },
  });
  const listed = { 'dc:creator': ['Doe, Jane', 'Kim Roe'], 'dc:title': [{}] };
  expect(XMP.syncRead({ _metadata: listed })[0]).toMatchObject({
    author: [{ last: 'Doe' }, { last: 'Roe' }],
  });
  expect([XMP.doRead(undefined), XMP.readBasicPdfInfo({})]).toEqual([[], undefined]);
});
