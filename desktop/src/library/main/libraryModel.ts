import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { Model } from '@reflorium/local-library';
import { logger } from '../../logger/common/logger';

/** The library's file in its folder. */
export const getLibraryPath = (folder: string): string => join(folder, 'reflorium.realm');

/** Opens the user's library in a folder, which is made when it is missing. The program has one. */
export function openLibraryModel(folder: string): Model {
  mkdirSync(folder, { recursive: true });
  const report = (message: string, error: unknown) => logger.log.error(`[REALM] ${message}`, error);
  return new Model(getLibraryPath(folder), undefined, report);
}
