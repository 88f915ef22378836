import { type DocSettings, defaultCitationStyle } from '../../localSettings/common/getDefaultSettings';
import { defineReducer } from '../../store/common/defineReducer';

export const docSettings = defineReducer<DocSettings>(defaultCitationStyle, {
  SET_DOC_SETTINGS: (_, payload) => ({ ...payload.docSettings }),
});
