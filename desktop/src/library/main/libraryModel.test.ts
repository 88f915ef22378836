import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { openLibraryModel } from './libraryModel';

const folder = mkdtempSync(join(tmpdir(), 'library-damaged-'));
afterAll(() => rmSync(folder, { recursive: true }));

it('sets a library aside that can’t be read, and starts a new one', () => {
  const damaged = 'what a failing disk left '.repeat(100);
  writeFileSync(join(folder, 'reflorium.realm'), damaged);
  const model = openLibraryModel(folder);
  model.insertPub({ _id: 'a' });
  model.closeDatabase();
  const again = openLibraryModel(folder);
  expect(again.totalPubCount()).toBe(1);
  again.closeDatabase();
  const kept = readdirSync(folder).filter((name) => name.includes('damaged'));
  expect(kept.map((name) => readFileSync(join(folder, name), 'utf8'))).toEqual([damaged]);
});
