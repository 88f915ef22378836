import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createExample } from './example';
import { loadTemplate, openDocuments } from './openWordWindow';
import { Word } from './Word';

test('a damaged file keeps no other document closed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'reflorium-test-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  createExample().save(join(folder, 'Thesis.docx'));
  writeFileSync(join(folder, 'Damaged.docx'), 'no archive');
  const word = new Word();
  word.program = { port: 1, version: '1' };
  await openDocuments(word, folder);
  expect(word.documents.map(({ path }) => path)).toEqual(
    ['Thesis.docx', 'First citations.docx'].map((name) => join(folder, name)),
  );
  await expect(word.stop()).rejects.toThrow('zip');
});

test('a template that comes late is loaded then, and what was typed meanwhile stays', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'reflorium-test-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const startupFolder = join(folder, 'Startup');
  const word = new Word('mac', { needsTemplate: true, startupFolder });
  await openDocuments(word, folder);
  const loading = loadTemplate(word, { port: 1, version: '1' });
  word.front!.type('(mine)');
  expect(word.hasTemplate).toBe(false);
  writeFileSync(join(startupFolder, 'reflorium-1.dotm'), '');
  await loading;
  expect([word.hasTemplate, word.front!.text.includes('we can edit them (mine)')]).toEqual([true, true]);
  await word.stop();
});
