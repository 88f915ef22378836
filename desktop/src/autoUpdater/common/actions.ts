import { defineAction } from '../../store/common/defineAction';
import type { UpdaterState } from './state';

export const checkForUpdateAction = defineAction(
  'autoUpdater/checkForUpdate',
  (options: { backgroundCheck: boolean }) => options,
);
export const updaterStatusUpdatedAction = defineAction(
  'autoUpdater/statusUpdated',
  (update: Pick<UpdaterState, 'status'> & Partial<UpdaterState>) => update,
);
export const updaterStatusReset = defineAction('autoUpdater/updaterStatusReset');
