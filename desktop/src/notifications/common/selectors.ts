import type { RootState } from '../../store/common/rootReducer';

export const getNotifications = (state: RootState) => state.notifications;
export const getNewestNotificationType = (state: RootState) => state.notifications.at(-1)?.type;
