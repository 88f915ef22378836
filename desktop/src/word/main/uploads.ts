import { mkdir, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { getScratchPath } from '../../app/main/paths';

/** Where Word's template leaves the files that it sends. */
export const uploadsFolder = () => getScratchPath('refloriumUploads');

/** An id names a file in the uploads folder, and can't lead out of it. */
export const isValidUploadId = (text: string) => /^[A-Z0-9]+$/.test(text);

export const getUploadFilePath = (uploadId: string) => join(uploadsFolder(), uploadId);

/** Leaves an empty folder, new or not. */
export async function emptyFolder(path: string): Promise<void> {
  await mkdir(path, { recursive: true });
  for (const name of await readdir(path)) await rm(join(path, name), { recursive: true, force: true });
}
