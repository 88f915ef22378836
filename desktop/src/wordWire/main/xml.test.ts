import { expect, it } from 'vitest';
import { buildXml, parseXml } from './xml';

it('reads texts without changing them, records, lists and attributes', () => {
  const xml = `<?xml version="1.0" encoding="UTF-16"?>
    <wordToReflorium>
      <flag>True</flag><count> 007 </count><empty/><blank>  </blank>
      <ping><docId>é&amp;𝒳</docId></ping>
      <rfCluster><id>1</id></rfCluster><rfCluster><id>2</id></rfCluster><rfCluster/>
      <json kind="a">{"x":1}</json>
      <constructor>c</constructor>
    </wordToReflorium>`;
  const { wordToReflorium: request } = parseXml(xml);
  expect(request).toEqual({
    flag: 'True',
    count: ' 007 ',
    empty: '',
    blank: '  ',
    ping: { docId: 'é&𝒳' },
    rfCluster: [{ id: '1' }, { id: '2' }, ''],
    json: { '@kind': 'a', '#text': '{"x":1}' },
    constructor: 'c',
  });
  expect('toString' in (request as object)).toBe(false);
});

it.each(['', 'no XML', '<a>', '<a></b>', '<a/><b/>'])('refuses %j', (text) => {
  expect(() => parseXml(text)).toThrow('XML Parse Error');
});

it('writes XML that it reads back unchanged', () => {
  const text = `<b>"R&D's"</b>\r\n\tend`;
  const xml = buildXml({ refloriumToWord: { a: [1, true], b: null, c: { d: `${text}\x0b\ud800` }, e: [] } });
  expect(xml).toMatch(/^<refloriumToWord><a>1<\/a><a>true<\/a><b><\/b><c><d>&lt;b&gt;/);
  expect(parseXml(xml)).toMatchObject({ refloriumToWord: { a: ['1', 'true'], b: '', c: { d: text } } });
});
