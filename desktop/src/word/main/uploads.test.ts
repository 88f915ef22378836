import { mkdirSync, mkdtempSync, readdirSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { emptyFolder, isValidUploadId } from './uploads';

it.each(['', 'abc', 'ABc1', 'AB-1', 'A/B', '..', 'A.B', 'AB\n'])('refuses the upload id %j', (text) => {
  expect(isValidUploadId(text)).toBe(false);
});

it('leaves an empty folder, whatever was there', async () => {
  const folder = join(mkdtempSync(join(tmpdir(), 'uploads-')), 'new');
  await emptyFolder(folder);
  mkdirSync(join(folder, 'A', 'B'), { recursive: true });
  writeFileSync(join(folder, 'A1'), 'x');
  await emptyFolder(folder);
  expect(readdirSync(folder)).toEqual([]);
});
