import { call, put, type SagaGenerator } from 'typed-redux-saga';
import { platform } from '../../app/common/platform';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { removeImportedPubs } from '../../library/main/importedPubs';
import { localSettingsSet, updateLocalSettingsAction } from '../../localSettings/common/actions';
import { getDefaultSettings, type LocalSettings } from '../../localSettings/common/getDefaultSettings';
import { logger } from '../../logger/common/logger';
import type { Services } from '../../store/main/services';

/** Empties the library and puts the settings back, but for those that belong to the computer and not to the account. */
function* wipeLocalDatabase(
  keptSettings: readonly (keyof LocalSettings)[],
  { librarySync, libraryModel, localSettings }: Services,
): SagaGenerator<void> {
  logger.log.info('[REALM] Wiping realm DB');
  const current = localSettings.getSettings();
  const settings: LocalSettings = {
    ...getDefaultSettings(platform),
    ...Object.fromEntries(keptSettings.map((key) => [key, current[key]])),
  };
  librarySync.cancel();
  libraryModel.wipeAll();
  yield* put(updateLocalSettingsAction(settings));
  // A setting without a default is not among the updated ones, and must go from every store all the same.
  yield* put(localSettingsSet(settings));
}

/** Forgets who was signed in to the pages of the service. */
async function clearSessionCookies({ windowManager }: Pick<Services, 'windowManager'>): Promise<void> {
  const cookies = windowManager.getBrowserWindow('MAIN')?.webContents.session.cookies;
  for (const { name, domain = '', path = '/', secure } of (await cookies?.get({})) ?? []) {
    // A cookie for all hosts of a domain begins with a dot, which no address does.
    const address = `${secure ? 'https' : 'http'}://${domain.replace(/^\./, '')}${path}`;
    cookies?.remove(address, name).catch(logToBugsnag);
  }
}

/** The library of an account goes with it. */
export function* leaveAccount(services: Services): SagaGenerator<void> {
  yield* wipeLocalDatabase(['globalShortcut', 'themeName'], services);
  yield* call(clearSessionCookies, services);
}

/** An account has a library of its own. */
export function* leaveAnonymousMode(services: Services): SagaGenerator<void> {
  yield* wipeLocalDatabase(
    ['autoUpdateBibliography', 'globalShortcut', 'onlineSearchOptions', 'themeName'],
    services,
  );
  yield* call(clearSessionCookies, services);
  services.resetAnalytics();
}

/**
 * The library was the account's all the time, and may hold what the service has not got yet. Only what came from files
 * meanwhile goes.
 */
export function* returnToAccount({ libraryModel, resetAnalytics }: Services): SagaGenerator<void> {
  removeImportedPubs(libraryModel);
  yield* put(updateLocalSettingsAction({ anonymousModeSession: null, lastFileImportTotal: 0 }));
  resetAnalytics();
}
