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
