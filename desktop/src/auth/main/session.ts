import { safeStorage } from 'electron';
import { put, type SagaGenerator, select } from 'typed-redux-saga';
import { pushTo } from '../../bridge/main/bridge';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { updateLocalSettingsAction } from '../../localSettings/common/actions';
import type { LocalSettings } from '../../localSettings/common/getDefaultSettings';
import { getLocalSettings } from '../../localSettings/common/selectors';
import { keepSecret } from '../../logger/common/hideSecrets';
import { logger } from '../../logger/common/logger';
import type { RootState } from '../../store/common/rootReducer';
import type { Services } from '../../store/main/services';
import { updateUiAction } from '../../view/common/actions';
import { loginSuccessAction } from '../common/actions';
import { isStaffAccount } from '../common/isStaffAccount';
import { isAnonymousMode } from '../common/selectors';
import type { AuthSession } from '../common/state';
import { leaveAccount, leaveAnonymousMode } from './wipe';

/** The account key is stored encrypted or not at all. */
function encryptApiKey(apiKey: string): string {
  try {
    return safeStorage.encryptString(apiKey).toString('base64');
  } catch (error) {
    logger.log.error('[SAFE STORAGE] Encryption failed');
    logToBugsnag(error);
    return '';
  }
}

function decryptApiKey(encrypted: string): string {
  try {
    return safeStorage.decryptString(Buffer.from(encrypted, 'base64'));
  } catch (error) {
    logger.log.error('[SAFE STORAGE] Decryption failed');
    logToBugsnag(error);
    return '';
  }
}

/** The session of the run before, or null when nobody was signed in. */
export function restoreSession(settings: LocalSettings): AuthSession | null {
  const { anonymousModeSession, client_id, encryptedApiKey, google_email, google_name, user_id } = settings;
  if (anonymousModeSession) {
    logger.log.verbose('[AUTH] Found saved "anonymous" session');
    return { mode: 'anonymous', ...anonymousModeSession };
  }
  if (!client_id || !encryptedApiKey || !google_email || !google_name || !user_id) return null;
  const api_key = decryptApiKey(encryptedApiKey);
  if (!api_key) return null;
  logger.log.verbose('[AUTH] Found saved session');
  return { mode: 'signed-in', api_key, client_id, google_email, google_name, user_id };
}

/** Makes a session the current one and keeps it for the next start. */
export function* applySession(session: AuthSession, services: Services): SagaGenerator<void> {
  const { identifyUser, libraryModel, setUser, windowManager } = services;
  setUser(session);
  if (session.mode === 'anonymous') {
    const { mode: _, ...anonymousModeSession } = session;
    yield* put(updateLocalSettingsAction({ anonymousModeSession }));
    identifyUser(session.userId);
  } else {
    const { mode: _, api_key, ...kept } = session;
    keepSecret(api_key);
    const state = yield* select((root: RootState) => root);
    const { user_id } = getLocalSettings(state);
    if (isAnonymousMode(state)) yield* leaveAnonymousMode(services);
    else if (user_id && user_id !== session.user_id) {
      // A session that could not be restored has left its library, which must not get into another account.
      yield* leaveAccount(services);
      services.resetAnalytics();
    }
    yield* put(updateLocalSettingsAction({ ...kept, encryptedApiKey: encryptApiKey(api_key) }));
    pushTo(windowManager.getWindowWebContents('MAIN'), 'socketCreateToRenderer', api_key);
    identifyUser(session.user_id);
  }
  yield* put(loginSuccessAction(session));
  yield* put(updateUiAction({ emptyLibrary: libraryModel.totalPubCount() === 0 }));
  if (session.mode === 'anonymous') return;
  const showWebapp = isStaffAccount(session.google_email);
  windowManager.setMenuItemsVisible({ showSignIn: false, showWebapp });
}
