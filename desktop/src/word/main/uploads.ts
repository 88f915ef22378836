import { createWriteStream } from 'node:fs';
import { mkdir, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { getScratchPath } from '../../app/main/paths';
import { logger } from '../../logger/common/logger';
import { RequestError } from './requestError';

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

/** Stores what Word sends under an id. An upload that breaks off leaves nothing behind. */
export async function receiveUpload(source: Readable, uploadId: string): Promise<void> {
  if (!isValidUploadId(uploadId)) throw new RequestError(400, 'Invalid upload ID');
  const path = getUploadFilePath(uploadId);
  logger.log.info(`[IPC] Receiving uploaded file: ${path}`);
  try {
    await mkdir(uploadsFolder(), { recursive: true });
    await pipeline(source, createWriteStream(path));
  } catch (cause) {
    await rm(path, { force: true }).catch(() => {});
    throw new RequestError(500, 'Could not save the uploaded file', { cause });
  }
}
