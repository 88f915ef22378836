import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { Database } from './database';
import { Model } from './index';

const folder = mkdtempSync(join(tmpdir(), 'library-files-'));
afterAll(() => rmSync(folder, { recursive: true }));

it('two programs work in one library, and neither undoes what the other wrote', () => {
  const path = join(folder, 'shared.realm');
  const [one, other] = [new Model(path), new Model(path)];
  const find = (model: Model) => model.filterLibrary({ all: true, searchTerm: 'cells' }).length;
  one.setLocalSettings({ user_id: 'me' });
  expect([find(one), find(other), other.getLocalSettings().user_id]).toEqual([0, 0, 'me']);
  other.setLocalSettings({ themeName: 'desktop-dark' });
  other.insertPub({ _id: 'a', title: 'Cells' });
  one.setLocalSettings({ client_id: 'c' });
  expect([find(one), find(other)]).toEqual([1, 1]);
  expect(other.getLocalSettings()).toMatchObject({
    user_id: 'me',
    themeName: 'desktop-dark',
    client_id: 'c',
  });
  one.closeDatabase();
  other.closeDatabase();
});

it('the library’s own file holds everything once it is closed', () => {
  const path = join(folder, 'closed.realm');
  const model = new Model(path);
  model.insertPub({ _id: 'a', title: 'Cells' });
  model.closeDatabase();
  expect(statSync(`${path}-wal`, { throwIfNoEntry: false })?.size ?? 0).toBe(0);
});

it('a wiped library is empty, even if its file can’t be cleaned up', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const model = new Model(join(folder, 'wiped.realm'));
  model.setLocalSettings({ user_id: 'me' });
  model.insertPub({ _id: 'a' });
  expect(model.filterLibrary({ all: true })).toHaveLength(1);
  // No file is cleaned up in the middle of a change.
  model.write(() => model.wipeAll());
  expect(error).toHaveBeenCalledOnce();
  expect([model.filteredPubCount({ all: true }), model.getLocalSettings()]).toEqual([0, {}]);
  model.closeDatabase();
});

it('leaves a library of another version alone', () => {
  const path = join(folder, 'newer.realm');
  const database = new Database(path);
  database.run('PRAGMA user_version = 47');
  database.close();
  expect(() => new Model(path)).toThrow('schema version 47');
});
