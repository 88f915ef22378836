import { open, realpath, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { cleanFileName } from '@reflorium/shared';
import { app } from 'electron';
import { phrase } from '../../phrases/common/phrase';
import { exists } from '../../utils/main/exists';

const addEnding = (filePath: string, ending: string): string =>
  filePath.replace(/(?:\.[^.\\/]+)?$/, (extension) => `${ending}${extension}`);

/** The last part of a web address, as people read it. */
function getNameInAddress(address: string): string {
  const name = address.replace(/[?#].*$/, '').replace(/^.*\//, '');
  try {
    return cleanFileName(decodeURIComponent(name));
  } catch {
    return cleanFileName(name);
  }
}

/**
 * Where a document lies on this computer, or belongs if it isn't here. Word names one on a cloud drive by its address, and
 * one that was never saved by its title or not at all.
 */
async function findPath(filePath: string): Promise<string> {
  const isAddress = /^https?:\/\//i.test(filePath);
  if (!isAddress && /[\\/:]/.test(filePath)) return filePath;
  const documents = app.getPath('documents');
  const folder = (await exists(documents)) ? documents : app.getPath('home');
  const name = isAddress ? getNameInAddress(filePath) : filePath && `${filePath}.docx`;
  return join(folder, name || `${phrase('settings.document.untitledDocument')}.docx`);
}

/** A path for a copy beside the document, whatever extension that has. Earlier copies stay as they are. */
export async function proposeBackupPath(filePath: string): Promise<string> {
  const source = await findPath(filePath);
  let path = addEnding(source, ' - backup');
  for (let number = 2; await exists(path); number++) path = addEnding(source, ` - backup ${number}`);
  return path;
}

const findFile = (path: string): Promise<string | undefined> => realpath(path).catch(() => undefined);

/** Whether a copy of the document can be written there. Word would only say that its command has failed. */
export async function canSave(path: string, documentPath = ''): Promise<boolean> {
  try {
    const present = await findFile(path);
    if (present && present === (await findFile(documentPath))) return false;
    await (await open(path, 'a')).close();
    if (!present) await rm(path);
    return true;
  } catch {
    return false;
  }
}

/** Whether Word has written the copy. The drive may have been full. */
export const isSaved = (path: string): Promise<boolean> =>
  stat(path).then(
    ({ size }) => size > 0,
    () => false,
  );
