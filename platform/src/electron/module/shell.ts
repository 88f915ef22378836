import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { surroundings } from '../desk';

export const shell = {
  openExternal: (address: string): Promise<void> => surroundings.desk.openAddress(address),
  async openPath(path: string): Promise<string> {
    await surroundings.desk.openAddress(pathToFileURL(path).href);
    return '';
  },
  showItemInFolder: (path: string): void =>
    void surroundings.desk.openAddress(pathToFileURL(dirname(path)).href),
};
