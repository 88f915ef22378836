import { defineAction } from '../../store/common/defineAction';

export const callSyncAction = defineAction('CALL_SYNC', (userTriggered?: boolean) => ({
  userTriggered: userTriggered ?? false,
}));
export const syncStartAction = defineAction('SYNC_START', (userTriggered: boolean) => ({ userTriggered }));
export const syncProgressAction = defineAction('SYNC_PROGRESS', (progress: number, totalItems: number) => ({
  progress,
  totalItems,
}));
export const syncFinishedAction = defineAction('SYNC_FINISHED');
