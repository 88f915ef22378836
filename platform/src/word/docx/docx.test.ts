import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { createDocx } from './createDocx';
import { OpenDocument } from './OpenDocument';

const smith = { text: '(Smith)', styles: [{ style: 'ITALIC', start: 1, end: 6 } as const] };
const code = (clusterId: string) => ({ clusterId, metadata: '', data: 'x' });

test('the user writes around citations, deletes and takes back', () => {
  const document = new OpenDocument(createDocx(['One two three.', 'Four.', '']));
  document.clickBehind('two');
  document.type(' and a half\nNew');
  expect(document.text).toBe('One two and a half\nNew three.\nFour.\n');
  document.insertCitation(document.cursor, code('A'), smith, 'normal');
  document.type('!');
  expect(document.text).toBe('One two and a half\nNew(Smith)! three.\nFour.\n');
  document.clickBehind('Four.');
  document.insertCitation(document.cursor, code('B'), smith, 'footnote');
  expect(document.citations).toMatchObject([
    { clusterId: 'A', note: undefined, text: '(Smith)' },
    { clusterId: 'B', note: { number: 1 } },
  ]);
  expect(document.noteTexts).toEqual(['(Smith)']);
  // Half a citation can't be deleted.
  document.deleteText('and a half\nNew(Smi');
  expect(document.text).toBe('One two ! three.\nFour.\n');
  document.undo();
  expect(document.text).toBe('One two and a half\nNew(Smith)! three.\nFour.\n');
  expect(new OpenDocument(document.pack()).citations).toMatchObject([{ clusterId: 'A' }, { clusterId: 'B' }]);
});

test('what the program has not written stays as it is, byte for byte', () => {
  const body =
    '<w:p w:rsidR=\'1\' ><!-- note --><w:pPr><w:jc w:val="left" /></w:pPr><w:r><w:t>A &#233; </w:t><w:br/></w:r></w:p>' +
    '<w:tbl><w:tr><w:tc><w:p><w:fldSimple w:instr=" PAGE "><w:r><w:t>7</w:t></w:r></w:fldSimple></w:p></w:tc></w:tr></w:tbl>' +
    '<x:new xmlns:x="u"><![CDATA[<odd>]]></x:new><w:p><w:r><w:t>End.</w:t></w:r></w:p>';
  const files = unzipSync(createDocx(['']));
  const xml = strFromU8(files['word/document.xml']!).replace(/<w:p>.*<\/w:p>/, body);
  const archive = zipSync({
    ...files,
    'word/document.xml': strToU8(xml),
    'word/media/x.png': strToU8('\x89PNG'),
  });
  const document = new OpenDocument(archive);
  expect(document.text).toBe('A é \n\n7\nEnd.');
  expect(unzipSync(document.pack())).toEqual(unzipSync(archive));

  document.clickBehind('End');
  document.insertCitation(document.cursor, code('A'), smith, 'normal');
  const written = strFromU8(unzipSync(document.pack())['word/document.xml']!);
  expect(written.startsWith(xml.slice(0, xml.indexOf('End.')).replace(/<w:t>$/, ''))).toBe(true);
});
