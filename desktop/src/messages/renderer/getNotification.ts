import { createSelector } from '@reduxjs/toolkit';
import type { RootState } from '../../entry/common/rootReducer';
import { getNotifications } from '../../notifications/common/selectors';
import type { AppNotification } from '../../notifications/common/state';
import { getView } from '../../view/common/selectors';
import { formatNotification, type NotificationBarModel } from './formatNotification';
import { getSearchBoxBar } from './getSearchBoxBar';
import { getUpdaterBar } from './getUpdaterBar';

function formatNewest(notifications: readonly AppNotification[]): NotificationBarModel | null {
  for (const notification of notifications.toReversed()) {
    const model = formatNotification(notification);
    if (model) return model;
  }
  return null;
}

const getNewestBar = createSelector([getNotifications], formatNewest);

/**
 * The one thing that a window's notification bar says now, or null. It stays the same object as long as it says the
 * same, so that its bar is drawn only when that changes.
 */
export const getNotification = (state: RootState): NotificationBarModel | null =>
  getUpdaterBar(state) ??
  getNewestBar(state) ??
  (getView(state) === 'search-box' ? getSearchBoxBar(state) : null);
