import type { AppThunk } from '../../entry/common/createAppStore';
import { addNotificationAction, removeNotificationsByTypeAction } from '../../notifications/common/actions';
import { getRefusedStoring } from '../../notifications/common/selectors';
import { localSettingsUpdated } from '../common/actions';
import type { LocalSettings } from '../common/getDefaultSettings';

/** The settings on disk. */
export interface LocalSettingsStore {
  /** The stored settings laid over the platform's defaults. */
  getSettings(): LocalSettings;
  setSettings(fields: Partial<LocalSettings>): void;
}

/** Stores some settings, and only then tells every store of them. */
export const persistLocalSettings =
  (settings: LocalSettingsStore, fields: Partial<LocalSettings>): AppThunk =>
  (dispatch) => {
    settings.setSettings(fields);
    dispatch(localSettingsUpdated(fields));
  };

/** Stores what the user has set. What can't be stored springs back, and the user is told why, until it can again. */
export const saveSettings =
  (settings: LocalSettingsStore, fields: Partial<LocalSettings>): AppThunk =>
  (dispatch, getState) => {
    try {
      dispatch(persistLocalSettings(settings, fields));
      if (getRefusedStoring(getState())) dispatch(removeNotificationsByTypeAction(['NOT_STORED']));
    } catch (error) {
      dispatch(addNotificationAction({ type: 'NOT_STORED' }));
      throw error;
    }
  };
