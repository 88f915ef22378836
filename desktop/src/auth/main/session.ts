import { safeStorage } from 'electron';
import { put, type SagaGenerator, select } from 'typed-redux-saga';
import { pushTo } from '../../bridge/main/bridge';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import type { RootState } from '../../entry/common/rootReducer';
import { AuthError } from '../../errors/common/namedErrors';
import type { LocalSettings } from '../../localSettings/common/getDefaultSettings';
import { getLocalSettings } from '../../localSettings/common/selectors';
import { persistLocalSettings } from '../../localSettings/main/localSettings';
import { keepSecret } from '../../logger/common/hideSecrets';
import { logger } from '../../logger/common/logger';
import { loginSuccessAction } from '../../session/common/actions';
import { isStaffAccount } from '../../session/common/isStaffAccount';
import { isAnonymousMode } from '../../session/common/selectors';
import type { AuthSession } from '../../session/common/state';
import type { Services } from '../../store/main/services';
import { updateUiAction } from '../../view/common/actions';
import { showTextError } from '../../window/main/showTextError';
import { leaveAccount, leaveAnonymousMode, returnToAccount } from './wipe';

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
  // Not every account has a name.
  if (!client_id || !encryptedApiKey || !user_id) return null;
  const api_key = decryptApiKey(encryptedApiKey);
  if (!api_key) return null;
  logger.log.verbose('[AUTH] Found saved session');
  return { mode: 'signed-in', api_key, client_id, google_email, google_name, user_id };
}

/** What the settings hold of a session. */
function toSettings(session: AuthSession): Partial<LocalSettings> {
  if (session.mode === 'signed-in') {
    const { mode: _, api_key, ...kept } = session;
    return { ...kept, encryptedApiKey: encryptApiKey(api_key) };
  }
  const { mode: _, ...anonymousModeSession } = session;
  return { anonymousModeSession };
}

/**
 * Nobody may find somebody else's library, or have theirs in an account that isn't their own. Where there has been no
 * account, it is the user's.
 */
function* clearForSession(session: AuthSession, services: Services): SagaGenerator<void> {
  const state = yield* select((root: RootState) => root);
  // Whose library it is. A key that was refused or could not be restored has left it here.
  const owner = getLocalSettings(state).user_id;
  const userId = session.mode === 'signed-in' ? session.user_id : '';
  const isAnonymous = isAnonymousMode(state);
  if (owner === userId) {
    // Earlier versions let users go on in it without their account.
    if (userId && isAnonymous) returnToAccount(userId, services);
    return;
  }
  if (owner) yield* leaveAccount(owner, services);
  else if (isAnonymous || !services.libraryModel.isEmpty()) yield* leaveAnonymousMode(userId, services);
  else return;
  services.resetAnalytics();
}

/** Begins a session that the next start can restore. It tells the user when that can't be stored, and fails. */
export function* startSession(session: AuthSession, services: Services): SagaGenerator<void> {
  const { libraryModel, localSettings, store } = services;
  try {
    yield* clearForSession(session, services);
    // Somebody else may have come after the user.
    if (session.mode === 'signed-in' && libraryModel.takeBack(session.user_id))
      returnToAccount(session.user_id, services);
    store.dispatch(persistLocalSettings(localSettings, toSettings(session)));
  } catch (cause) {
    showTextError(store, 'sign_in_not_stored');
    throw new AuthError('The session could not be stored', { cause });
  }
  yield* applySession(session, services);
}

/** Tells the main page who is there: it holds the live connection and sends usage events. */
export function introduceUser(
  session: AuthSession,
  { identifyUser, windowManager }: Pick<Services, 'identifyUser' | 'windowManager'>,
): void {
  if (session.mode === 'signed-in') {
    pushTo(windowManager.getWindowWebContents('MAIN'), 'socketCreateToRenderer', session.api_key);
  }
  identifyUser(session.mode === 'signed-in' ? session.user_id : session.userId);
}

/** Makes a session the current one. */
export function* applySession(session: AuthSession, services: Services): SagaGenerator<void> {
  const { libraryModel, referenceFiles, setUser, windowManager } = services;
  if (session.mode === 'signed-in') keepSecret(session.api_key);
  setUser(session);
  introduceUser(session, services);
  yield* put(loginSuccessAction(session));
  const emptyLibrary = libraryModel.totalPubCount() === 0;
  yield* put(updateUiAction({ emptyLibrary }));
  if (session.mode === 'anonymous') {
    // Next a file is read, and the thread that does so takes a moment to start.
    if (emptyLibrary) referenceFiles.getWorker();
    return;
  }
  const showWebapp = isStaffAccount(session.google_email);
  windowManager.setMenuItemsVisible({ showSignIn: false, showWebapp });
}
