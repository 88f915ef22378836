import { setDocSettingsAction } from '../../activeDocument/common/actions';
import type { AppThunk } from '../../entry/common/createAppStore';
import { localSettingsSet } from '../../localSettings/common/actions';
import type { LocalSettingsStore } from '../../localSettings/main/localSettings';

/** Documents start with the citation style that the user chose last as the default. */
export const loadLocalSettings =
  (settings: LocalSettingsStore): AppThunk =>
  (dispatch) => {
    const loaded = settings.getSettings();
    dispatch(localSettingsSet(loaded));
    dispatch(setDocSettingsAction(loaded.citation_style));
  };
