import { sleep } from '@reflorium/shared';
import type { PayloadOf } from '../../entry/common/actions';
import type { AppThunk } from '../../entry/common/createAppStore';
import { removeNotificationAction } from '../common/actions';

export const hideNotificationLater =
  ({ autoHideTimeout, notification }: PayloadOf<'ADD_NOTIFICATION'>): AppThunk<Promise<void>> =>
  async (dispatch) => {
    if (!autoHideTimeout) return;
    await sleep(autoHideTimeout * 1000);
    dispatch(removeNotificationAction(notification.id));
  };
