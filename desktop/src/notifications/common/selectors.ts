import type { RootState } from '../../entry/common/rootReducer';

export const getNotifications = (state: RootState) => state.notifications;
export const getNewestNotificationType = (state: RootState) => state.notifications.at(-1)?.type;
/** Tells one failed storing from the next. */
export const getRefusedStoring = (state: RootState) =>
  state.notifications.find(({ type }) => type === 'NOT_STORED')?.id;
