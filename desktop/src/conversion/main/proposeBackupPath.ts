import { exists } from '../../utils/main/exists';

const addEnding = (filePath: string, ending: string): string =>
  filePath.replace(/(?:\.[^.\\/]+)?$/, (extension) => `${ending}${extension}`);

/** A path for a copy beside the document, whatever extension that has. Earlier copies stay as they are. */
export async function proposeBackupPath(filePath: string): Promise<string> {
  let path = addEnding(filePath, ' - backup');
  for (let number = 2; await exists(path); number++) path = addEnding(filePath, ` - backup ${number}`);
  return path;
}
