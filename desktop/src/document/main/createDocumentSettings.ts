import { setDocSettingsAction } from '../../activeDocument/common/actions';
import type { AppStore } from '../../entry/common/createAppStore';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import { getDefaultCitationStyle } from '../../localSettings/common/selectors';
import { addNotificationAction } from '../../notifications/common/actions';
import { chooseSettings, type GetStylesAndLocales } from './formatDocument';

/** The style, language and further settings of one document. A conversion may bring others, of which some can't be had. */
export function createDocumentSettings(
  docId: string,
  { dispatch, getState }: Pick<AppStore, 'dispatch' | 'getState'>,
  getStylesAndLocales: GetStylesAndLocales,
) {
  let settings: DocSettings = { ...getDefaultCitationStyle(getState()), docId };
  /** What the document had before a conversion brought other settings, until it is formatted with them. */
  let own: DocSettings | undefined;

  return {
    get: () => settings,
    set(next: DocSettings): void {
      settings = next;
    },

    /** Takes the settings that another program has left in the document, until `settle` has looked for their style. */
    adoptForeign(foreign: DocSettings): void {
      own ??= settings;
      settings = foreign;
    },

    /** Goes back to the document's own style when the foreign one can't be had: that would end each conversion anew. */
    async settle(): Promise<void> {
      if (!own) return;
      const { styleId, styleLabel } = settings;
      settings = await chooseSettings(settings, own, getStylesAndLocales);
      own = undefined;
      if (settings.styleId === styleId) return;
      dispatch(setDocSettingsAction(settings));
      dispatch(addNotificationAction({ type: 'DOC_SETTINGS_STYLE_ERROR', params: { styleLabel } }));
    },
  };
}

export type DocumentSettings = ReturnType<typeof createDocumentSettings>;
