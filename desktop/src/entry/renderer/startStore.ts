import { platform } from '../../app/common/platform';
import { logger } from '../../logger/common/logger';
import { createRelayMiddleware } from '../../store/common/relay';
import { connectStore } from '../../store/renderer/store';
import type { AppAction } from '../common/actions';
import { type AppStore, createAppStore } from '../common/createAppStore';
import { RENDERER_WINDOW_TYPE } from './windowType';

/** The page goes on at once; what the back end makes of the action comes back as actions. */
const dispatchToMain = (action: AppAction) => {
  doVuvudud.redux.dispatchToMain(action).catch((error) => {
    logger.log.error(`[STORE] ${action.type} did not reach the back end:`, error);
  });
};

/** Makes this page's store. It follows the back end's from the initial state on, and the other page's actions. */
export function startStore(): AppStore {
  const role = RENDERER_WINDOW_TYPE === 'MAIN' ? 'renderer-main' : 'renderer-modal';
  const store = createAppStore({
    platform,
    middleware: [createRelayMiddleware(role, (_to, action) => dispatchToMain(action))],
  });
  connectStore(store);
  // What the callback returns would be copied back through the bridge: a whole page of search results, for nothing.
  doVuvudud.redux.handleDispatchFromMain((action) => void store.dispatch(action));
  logger.log.info('[STORE] Initialized for process: renderer, window:', RENDERER_WINDOW_TYPE);
  return store;
}
