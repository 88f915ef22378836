import { defineReducer } from '../../store/common/defineReducer';
import { getDefaultSettings, type PlatformId } from './getDefaultSettings';

/** The settings as last loaded or saved; "UPDATE_LOCAL_SETTINGS" reaches them only once they are stored. */
export const createLocalSettingsSlice = (platform: PlatformId) =>
  defineReducer(getDefaultSettings(platform), {
    'localSettings/localSettingsSet': (_, settings) => settings,
    'localSettings/localSettingsUpdated': (state, fields) => ({ ...state, ...fields }),
  });
