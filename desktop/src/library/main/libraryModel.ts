import { existsSync, mkdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { Model } from '@reflorium/local-library';
import { logger } from '../../logger/common/logger';

/** What the database says of a file that it can't read, now or at any later start. */
const damageCodes: ReadonlySet<unknown> = new Set(['SQLITE_NOTADB', 'SQLITE_CORRUPT']);

/** Opens the user's library in a folder, which is made when it is missing. The program has one. */
export function openLibraryModel(folder: string): Model {
  mkdirSync(folder, { recursive: true });
  const path = join(folder, 'reflorium.realm');
  try {
    return new Model(path);
  } catch (error) {
    if (!damageCodes.has((error as { code?: unknown }).code)) throw error;
    const keptPath = `${path}.damaged-${Date.now()}`;
    logger.log.error(`[REALM] The library can't be read. It is kept as ${keptPath}`, error);
    setAside(path, keptPath);
    return new Model(path);
  }
}

/** The library and the files in which its last changes may lie. */
function setAside(path: string, keptPath: string): void {
  for (const ending of ['', '-wal', '-shm']) {
    if (existsSync(path + ending)) renameSync(path + ending, keptPath + ending);
  }
}
