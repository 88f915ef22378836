import { type OnlineService, startOnlineService } from '@reflorium/platform';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startLibrary, type TestLibrary } from '../../test/startLibrary';
import { overrides } from '../index';

let service: OnlineService;
let office: TestLibrary;
let laptop: TestLibrary;

beforeEach(async () => {
  service = await startOnlineService();
  vi.spyOn(overrides, 'getUrlBase').mockReturnValue(service.address);
  office = startLibrary(service);
  laptop = startLibrary(service);
});
afterEach(async () => {
  vi.restoreAllMocks();
  for (const { client, model } of [office, laptop]) {
    client.cancelRequest();
    model.closeDatabase();
  }
  await service.stop();
});

/** The uploads and questions of each request so far. */
const requests = () =>
  service.requests
    .filter(({ path }) => path === '/api/sync')
    .map(({ body }) => JSON.parse(body.toString()) as Record<string, unknown>);

async function expectEqual(...libraries: TestLibrary[]) {
  const digests = await Promise.all(libraries.map((library) => library.getDigest()));
  expect(digests).toEqual(digests.map(() => service.sync.libraryOf('ada').getDigest().md5));
}

test('two libraries that were edited offline become equal, each field with its newest edit', async () => {
  for (const _id of ['a', 'b', 'c', 'd']) office.model.insertPub({ _id, title: 'First', note: 'First' });
  office.model.insertCollection({ _id: 'top', cName: 'Top', collectionType: 'folder' });
  office.model.insertCollection({ _id: 'sub', cName: 'Sub', collectionType: 'folder', cParent: 'top' });
  office.model.insertCollection({ _id: 'x', cName: 'X', collectionType: 'label' });
  office.model.pushOrPullCollections(['a', 'b', 'c'], 'folders', 'push', ['sub']);
  office.model.insertNote({ _id: 'n', pub_id: 'd' });
  await office.sync();
  await laptop.sync();
  await expectEqual(office, laptop);
  expect(requests()[0]).toEqual({
    user_id: 'ada',
    api_key: office.api_key,
    resync: true,
    dataRequest: 'digest',
  });
  expect(requests().at(-1)).toMatchObject({ resync: true, dataRequest: 'all' });

  office.model.updatePub({ _id: 'a', title: 'From the office' });
  laptop.model.updatePub({ _id: 'a', title: 'From the laptop', author: [{ last: 'Curie' }] });
  laptop.model.updatePub({ _id: 'b', title: 'Removed at the office' });
  office.model.removePubs(['b', 'd']);
  office.model.updatePub({ _id: 'a', note: 'From the office' });
  laptop.model.pushOrPullCollections(['a'], 'labels', 'push', ['x']);
  laptop.model.removeCollection('top');
  office.model.updatePubs(['c'], { trashed: 1 });
  for (const library of [laptop, office, laptop]) expect(await library.sync()).not.toHaveProperty('error');
  await expectEqual(office, laptop);
  expect(office.model.getPubById('a')).toMatchObject({
    title: 'From the laptop',
    author: [{ last: 'Curie' }],
    note: 'From the office',
    labels: ['x'],
    folders: [],
  });
  expect(laptop.model.getAllPubs().map(({ _id, trashed }) => [_id, trashed])).toEqual([
    ['a', 0],
    ['c', 1],
  ]);
  expect(laptop.model.getNotes()).toEqual([]);
});
