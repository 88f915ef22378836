import { randomFillSync } from 'node:crypto';
import { appendFileSync, openAsBlob } from 'node:fs';
import type { AttachmentRecord } from '@reflorium/shared';
import type { DriveFile } from '../src/cloud/drive/driveFile';
import { insertFileResumable } from '../src/cloud/drive/insertFile';
import { planPass } from '../src/cloud/drive/planPass';
import { createComputer, openCloud } from '../test/cloudUser';

const place = await openCloud();
const { cloud, attachments } = place;
createComputer(cloud, attachments);

async function measure(name: string, act: () => unknown): Promise<void> {
  const start = performance.now();
  await act();
  const memory = Math.round(process.memoryUsage().rss / 1024 ** 2);
  console.log(`${name}: ${Math.round(performance.now() - start)} ms, ${memory} MB in use`);
}

const path = cloud.drive.pathOf('sample');
for (let part = 0; part < 100; part++) appendFileSync(path, randomFillSync(Buffer.alloc(1024 ** 2)));
const file = await openAsBlob(path);
for (let turn = 0; turn < 4; turn++) {
  await measure('100 MB in pieces', () => insertFileResumable(cloud.user.accessToken, { title: 'a' }, file));
}
await measure('100 MB at once, bare', () =>
  fetch(`${cloud.address}nowhere`, { method: 'POST', body: file, headers: { 'Content-Type': 'a/b' } }),
);

const folder: DriveFile = { id: 'folder', title: 'All Papers', parents: [{ id: 'product' }] };
const records = Array.from({ length: 10_000 }, (_, number): AttachmentRecord => {
  const id = String(number);
  return { _id: id, gdrive_id: id, filename: id, md5: id, subfolders: ['All Papers'], gdrive_needs_sync: 0 };
});
const files = new Map<string, DriveFile>([['folder', folder]]);
for (const { _id = '' } of records) {
  files.set(_id, { id: _id, title: _id, md5Checksum: _id, parents: [{ id: 'folder' }] });
}
await measure('10,000 unchanged records', () =>
  planPass({
    knowsAll: true,
    productFolder: 'product',
    records,
    files,
    folders: new Map([['All Papers', folder]]),
    unread: new Set(),
    here: new Map(),
    agreed: new Map(records.map(({ _id = '' }) => [_id, _id])),
    unreadable: new Set(),
  }),
);
await place.close();
process.exit();
