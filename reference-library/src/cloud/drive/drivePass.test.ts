import type { AttachmentRecord } from '@reflorium/shared';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Computer, createComputer, openCloud } from '../../../test/cloudUser';

vi.mock(import('../../runtime/remoteControl/answers'), async (original) => ({
  ...(await original()),
  wait: () => new Promise(setImmediate),
}));

let place: Awaited<ReturnType<typeof openCloud>>;
let computer: Computer;
beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  place = await openCloud();
  computer = createComputer(place.cloud, place.attachments);
});
afterEach(() => place.close());

function attach(id: string, content: string, given: AttachmentRecord = {}) {
  const blob = new Blob([content]);
  computer.memory.files.set(id, blob);
  place.attachments.set(id, {
    _id: id,
    filename: `${id}.pdf`,
    filesize: blob.size,
    subfolders: ['All Papers/A'],
    gdrive_needs_sync: 1,
    ...given,
  });
}

const places = () => {
  const { drive } = place.cloud;
  return [...drive.entries.values()]
    .filter((entry) => entry.md5 && !drive.isTrashed(entry))
    .flatMap(({ id }) => drive.placesOf(id).map((path) => `${path}: ${drive.read(id)}`))
    .sort();
};

test('attached files lie in the folders of their references', async () => {
  attach('a', 'one');
  attach('b', 'two', { subfolders: ['All Papers/B', 'Starred Papers'] });
  attach('c', 'three', { subfolders: [] });
  expect(await computer.sync()).toBeUndefined();
  expect(places()).toEqual([
    'Reflorium/All Papers/A/a.pdf: one',
    'Reflorium/All Papers/B/b.pdf: two',
    'Reflorium/Starred Papers/b.pdf: two',
    'Reflorium/c.pdf: three',
  ]);
  const before = place.cloud.requests.length;
  expect(await computer.sync(false)).toBeUndefined();
  expect(place.cloud.requests.slice(before).map(({ method, path }) => `${method} ${path}`)).toEqual([
    'GET /drive/v2/changes',
  ]);
});
