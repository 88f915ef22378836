import type { AttachmentRecord } from '@reflorium/shared';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Computer, createComputer, openCloud } from '../../../test/cloudUser';

vi.mock(import('../../runtime/remoteControl/answers'), async (original) => ({
  ...(await original()),
  wait: () => new Promise(setImmediate),
}));

let place: Awaited<ReturnType<typeof openCloud>>;
beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  place = await openCloud();
});
afterEach(() => place.close());

/** What can happen to a file that the computers and the drive have. */
const onComputer: Record<string, (computer: Computer) => Promise<void>> = {
  nothing: async () => {},
  async edited(computer) {
    await computer.write('a', 'new');
  },
  renamed: async ({ edit }) => edit('a', { filename: 'b.pdf' }),
  moved: async ({ edit }) => edit('a', { subfolders: ['All Papers/B', 'Starred Papers'] }),
  trashed: async ({ edit }) => edit('a', { pub_trashed: 1 }),
  deleted: async ({ edit }) => edit('a', { deleted: 1 }),
};
const inDrive: Record<string, (id: string) => void> = {
  nothing: () => {},
  edited: (id) => place.cloud.drive.edit(id, 'theirs'),
  renamed: (id) => void place.cloud.drive.change(id, { title: 'c.pdf' }),
  moved: (id) => void place.cloud.drive.change(id, { parents: ['root'] }),
  trashed: (id) => void place.cloud.drive.change(id, { trashed: true }),
  deleted: (id) => place.cloud.drive.erase(id),
};

/** Where the file lies in the end, whatever was done in the drive. Its name and its folders are those of its record. */
const places: Record<string, string> = {
  nothing: 'All Papers/A/a.pdf',
  edited: 'All Papers/A/a.pdf',
  renamed: 'All Papers/A/b.pdf',
  moved: 'All Papers/B/a.pdf, Starred Papers/a.pdf',
  trashed: 'Trashed Papers/a.pdf',
};

/** What the drive, the computer and another one hold in the end, and whether the record still waits. */
function expectContent(event: string, eventInDrive: string): string {
  if (eventInDrive !== 'edited') return event === 'edited' ? 'new new new 0' : 'old old old 0';
  // Two versions that nobody has joined: each stays where it was made.
  return event === 'edited' ? 'theirs new theirs 1' : 'theirs theirs theirs 0';
}

async function play(event: string, eventInDrive: string, isFirst: boolean): Promise<void> {
  const { cloud, attachments } = place;
  const { drive } = cloud;
  drive.clear();
  const record: AttachmentRecord = { _id: 'a', filename: 'a.pdf', subfolders: ['All Papers/A'] };
  attachments.set('a', record);
  const computer = createComputer(cloud, attachments);
  const other = createComputer(cloud, attachments);
  const computers = isFirst ? [computer, other] : [other, computer];
  for (const each of computers) {
    await each.write('a', 'old');
    expect(await each.sync()).toBeUndefined();
  }
  await onComputer[event]!(computer);
  inDrive[eventInDrive]!(record.gdrive_id!);
  for (const isComplete of [false, true]) {
    for (const each of computers) expect(await each.sync(isComplete)).toBeUndefined();
  }
  const files = [...drive.entries.values()].filter((entry) => entry.md5 && !drive.isTrashed(entry));
  const found = {
    places: files.flatMap(({ id }) => drive.placesOf(id)).join(', '),
    content: [
      ...files.map(({ id }) => drive.read(id)),
      await computer.memory.files.get('a')!.text(),
      await other.memory.files.get('a')!.text(),
      record.gdrive_needs_sync,
    ].join(' '),
  };
  const expected = {
    places: (places[event] ?? '').replace(/(^|, )/g, '$1Reflorium/'),
    content: expectContent(event, eventInDrive),
  };
  const events = { event, eventInDrive, isFirst };
  if (event !== 'deleted') expect({ ...events, ...found }).toEqual({ ...events, ...expected });
  else
    expect({ ...events, places: found.places, left: attachments.size }).toEqual({
      ...events,
      places: '',
      left: 0,
    });
}

test('what happens to a file on a computer and in the drive', async () => {
  for (const event of Object.keys(onComputer)) {
    for (const eventInDrive of Object.keys(inDrive)) await play(event, eventInDrive, true);
  }
});

test('the same, where another computer looks first', async () => {
  for (const event of ['edited', 'renamed', 'deleted']) {
    for (const eventInDrive of ['nothing', 'edited', 'deleted']) await play(event, eventInDrive, false);
  }
});
