import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { Model } from '@reflorium/local-library';
import { logger } from '../../logger/common/logger';

/** Opens the user's library in a folder, which is made when it is missing. The program has one. */
export function openLibraryModel(folder: string): Model {
  mkdirSync(folder, { recursive: true });
  const report = (message: string, error: unknown) => logger.log.error(`[REALM] ${message}`, error);
  return new Model(join(folder, 'reflorium.realm'), undefined, report);
}
