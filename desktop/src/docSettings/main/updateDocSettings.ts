import { call, put, race, type SagaGenerator, select, take } from 'typed-redux-saga';
import { getApiKey } from '../../auth/common/selectors';
import { createStyleLoader, MissingStyleError } from '../../document/main/formatDocument';
import { updateLocalSettingsAction } from '../../localSettings/common/actions';
import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import { addNotificationAction, removeNotificationsByTypeAction } from '../../notifications/common/actions';
import type { NotificationContent } from '../../notifications/common/state';
import type { RootState } from '../../store/common/rootReducer';
import { setLoading, type Worker } from '../../store/main/runWorkflows';
import type { Services } from '../../store/main/services';
import { setDocSettingsAction } from '../common/actions';
import { getDocSettings } from '../common/selectors';
import { reformatDocument, sendSettings } from './reformatDocument';

/** Seconds for which it is shown that the defaults were changed. */
const SHOWN = 3;

const compared = ['styleId', 'styleLocale', 'includeDoi', 'clusterType'] as const;

/** What to tell when the chosen style or language can't be had. */
async function findMissing(
  settings: DocSettings,
  services: Services,
): Promise<NotificationContent | undefined> {
  try {
    const { getState } = services.store;
    await createStyleLoader({ ...services, getApiKey: () => getApiKey(getState()) })(settings);
    return undefined;
  } catch (error) {
    if (!(error instanceof MissingStyleError)) throw error;
    const { styleLabel, styleLocale: localeId } = settings;
    return error.missingFile === 'style'
      ? { type: 'DOC_SETTINGS_STYLE_ERROR', params: { styleLabel } }
      : { type: 'DOC_SETTINGS_LOCALE_ERROR', params: { localeId } };
  }
}

/** Writes the document's citations as the user has chosen just now. */
export const updateDocSettings: Worker<'UPDATE_DOC_SETTINGS'> = function* ({ payload }, services) {
  const { docSettings } = payload;
  const { word } = services;
  if (!docSettings.docId) return;
  const document = word.getDocProcessor(docSettings.docId);
  const current = document.getDocSettings();
  const changed = new Set(compared.filter((name) => docSettings[name] !== current[name]));
  if (changed.size === 0) return;
  yield* put(
    removeNotificationsByTypeAction([
      'DOC_SETTINGS_DEFAULTS_UPDATED',
      'DOC_SETTINGS_LOCALE_ERROR',
      'DOC_SETTINGS_STYLE_ERROR',
    ]),
  );
  if (changed.has('styleId') || changed.has('styleLocale')) {
    const { found, newer } = yield* race({
      found: call(findMissing, docSettings, services),
      newer: take('UPDATE_DOC_SETTINGS'),
    });
    // A style that had to be fetched must not take the place of one that was chosen later.
    if (newer) return;
    if (found) {
      yield* put(addNotificationAction(found));
      return;
    }
  }
  yield* setLoading('MAIN', true);
  document.setDocSettings(docSettings);
  yield* put(setDocSettingsAction(docSettings));
  // Word moves the citations into notes or out of them, and then asks for the formatting itself.
  const isMoved = changed.has('clusterType') || !(yield* call(document.hasAnyClusters));
  yield* call(isMoved ? sendSettings : reformatDocument, document, word);
  yield* setLoading('MAIN', false);
};

/** New documents begin with the settings of this one. */
export function* saveDocSettingsAsDefault(): SagaGenerator<void> {
  const { docId: _, filePath: __, ...settings } = yield* select((state: RootState) => getDocSettings(state));
  yield* put(updateLocalSettingsAction({ citation_style: settings }));
  yield* put(addNotificationAction({ type: 'DOC_SETTINGS_DEFAULTS_UPDATED' }, SHOWN));
}
