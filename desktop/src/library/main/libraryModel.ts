import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { Model } from '@reflorium/local-library';
import { logger } from '../../logger/common/logger';
import { addNotificationAction } from '../../notifications/common/actions';
import type { Services } from '../../store/main/services';
import { callSyncAction } from '../../sync/common/actions';

/** The library's file in its folder. */
export const getLibraryPath = (folder: string): string => join(folder, 'reflorium.realm');

/** Opens the user's library in a folder, which is made when it is missing. The program has one. */
export function openLibraryModel(folder: string): Model {
  mkdirSync(folder, { recursive: true });
  const report = (message: string, error: unknown) => logger.log.error(`[REALM] ${message}`, error);
  return new Model(getLibraryPath(folder), undefined, report);
}

/** A user whose library was damaged hears what is left of it. The service may have the rest. */
export function tellOfRescues({ libraryModel, store }: Pick<Services, 'libraryModel' | 'store'>): void {
  libraryModel.watchRescues((total) => {
    // Whoever came upon the damage is still reading.
    setImmediate(() => {
      store.dispatch(addNotificationAction({ type: 'LIBRARY_RESCUED', params: { total } }));
      store.dispatch(callSyncAction());
    });
  });
}
