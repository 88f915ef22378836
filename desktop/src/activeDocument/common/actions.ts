import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import { defineAction } from '../../store/common/defineAction';

export const setDocSettingsAction = defineAction('SET_DOC_SETTINGS', (docSettings: DocSettings) => ({
  docSettings,
}));
