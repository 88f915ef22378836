import { prepareUpdateCheck } from '../../autoUpdater/main/prepareUpdateCheck';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { saveSettings } from '../../localSettings/main/localSettings';
import { hideNotificationLater } from '../../notifications/main/hideNotificationLater';
import type { Services } from '../../store/main/services';
import type { ActionType, AppAction, PayloadOf } from '../common/actions';
import type { AppMiddleware, AppThunk } from '../common/createAppStore';

/** What starts outside the store before an action is reduced. */
export const sideEffects = {
  'autoUpdater/checkForUpdate': (_check, services) => () => prepareUpdateCheck(services),
  UPDATE_LOCAL_SETTINGS: (fields, { localSettings }) => saveSettings(localSettings, fields),
  ADD_NOTIFICATION: hideNotificationLater,
  'wordPlugin/checkWordStatus':
    (_check, { wordInstaller }) =>
    () =>
      wordInstaller.checkWordStatus(),
  'wordPlugin/wordInstall':
    ({ installAction }, { wordInstaller }) =>
    () =>
      wordInstaller.runWordInstaller(installAction),
} satisfies { [T in ActionType]?: (payload: PayloadOf<T>, services: Services) => AppThunk<unknown> };

type SideEffect = (payload: unknown, services: Services) => AppThunk<unknown>;
const sideEffectsByType = new Map(Object.entries(sideEffects) as [string, SideEffect][]);

/** A side effect that fails is reported; the action itself goes on. */
export const createSideEffectsMiddleware =
  (getServices: () => Services | undefined): AppMiddleware =>
  ({ dispatch }) =>
  (next) =>
  (action) => {
    const { type, ...rest } = action as AppAction;
    const services = getServices();
    const sideEffect = sideEffectsByType.get(type);
    if (services && sideEffect) {
      // A promise takes failures of both kinds: those at once and those later.
      new Promise((resolve) => {
        resolve(dispatch(sideEffect('payload' in rest ? rest.payload : undefined, services)));
      }).catch(logToBugsnag);
    }
    return next(action);
  };
