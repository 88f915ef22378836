import { defaultCitationStyle } from '../../localSettings/common/getDefaultSettings';
import { defineReducer } from '../../store/common/defineReducer';

export const docSettings = defineReducer(defaultCitationStyle, {
  SET_DOC_SETTINGS: (_, payload) => ({ ...payload.docSettings }),
});
