import { setDocSettingsAction } from '../../docSettings/common/actions';
import { addNotificationAction, removeNotificationsByTypeAction } from '../../notifications/common/actions';
import { getRefusedStoring } from '../../notifications/common/selectors';
import type { AppThunk } from '../../store/common/createAppStore';
import { localSettingsSet, localSettingsUpdated } from '../common/actions';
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

/** Documents start with the citation style that the user chose last as the default. */
export const loadLocalSettings =
  (settings: LocalSettingsStore): AppThunk =>
  (dispatch) => {
    const loaded = settings.getSettings();
    dispatch(localSettingsSet(loaded));
    dispatch(setDocSettingsAction(loaded.citation_style));
  };
