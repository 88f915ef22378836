import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createExample } from './example';
import { openDocuments, waitForTemplate } from './openWordWindow';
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

test('nobody waits for a template that its user has removed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'reflorium-test-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  createExample().save(join(folder, 'First citations.docx'));
  const word = new Word('mac', { needsTemplate: true, startupFolder: join(folder, 'Startup') });
  const start = performance.now();
  await waitForTemplate(word, { port: 1, version: '1' }, folder);
  expect(performance.now() - start).toBeLessThan(5000);
  await word.stop();
});
