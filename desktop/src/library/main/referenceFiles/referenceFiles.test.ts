import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Pub } from '@reflorium/shared';
import { afterAll, expect, test, vi } from 'vitest';
import { startReferenceWorker } from '../../../../test/startWorker';
import { logger } from '../../../logger/common/logger';
import { createReferenceFiles } from './createReferenceFiles';

const folder = mkdtempSync(join(tmpdir(), 'reflorium-test-'));
const { readReferenceFile, getWorker } = createReferenceFiles(startReferenceWorker);
afterAll(async () => {
  await getWorker().terminate();
  rmSync(folder, { recursive: true });
});

const write = (name: string, content: string | Uint8Array) => {
  const path = join(folder, name);
  writeFileSync(path, content);
  return path;
};

const entry = (title: string) => `TY  - JOUR\nTI  - ${title}\nER  - \n`;

async function collect(path: string): Promise<Pub[][]> {
  const pieces: Pub[][] = [];
  for await (const piece of readReferenceFile(path, 'Ris')) pieces.push(piece);
  return pieces;
}

test('a file comes cleaned, in whole, whatever its encoding', async () => {
  const accented = entry('Café');
  const files = {
    utf8: accented,
    latin: Buffer.from(accented, 'latin1'),
    utf16: Buffer.from(`\uFEFF${accented}`, 'utf16le'),
  };
  for (const [name, content] of Object.entries(files)) {
    expect((await collect(write(name, content)))[0]).toMatchObject([{ title: 'Café' }]);
  }
  const many = write('many', Array.from({ length: 1100 }, (_, place) => entry(`T${place}`)).join(''));
  const [first, ...rest] = await collect(many);
  expect([first!.length, rest.flat().length, rest.flat().at(-1)!.title]).toEqual([500, 600, 'T1099']);
  expect(first![0]).toMatchObject({ autoCleaned: 1, source: { format: 'RIS' } });
  await expect(collect(join(folder, 'gone'))).rejects.toThrow('ENOENT');
});

test('a file that is named wrongly is read as what it is', async () => {
  for (const text of ['@book{a, title = {A}}', '%0 Book\n%T A', 'PMID- 1\nTI  - A']) {
    expect((await collect(write('wrong.ris', text))).flat()).toMatchObject([{ title: 'A' }]);
  }
});

test('what can not be read in a record leaves a line in the log', async () => {
  const error = vi.spyOn(logger.log, 'error');
  const path = write('odd', 'TY  - JOUR\nTI  - A\nUR  - file://%E0%A4%A.pdf\nER  - \n');
  expect((await collect(path)).flat()).toHaveLength(1);
  expect(error).toHaveBeenCalledWith(expect.stringMatching(/^\[LIBRARY\] error: .*decod.*URI/));
});

test('a thread that dies fails the reading under way, and the next one has a new thread', async () => {
  const path = write('two', Array.from({ length: 600 }, () => entry('T')).join(''));
  const pieces = readReferenceFile(path, 'Ris');
  await pieces.next();
  await getWorker().terminate();
  await expect(pieces.next()).rejects.toThrow('The thread');
  expect((await collect(path)).flat()).toHaveLength(600);
});
