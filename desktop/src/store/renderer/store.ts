import { useDispatch, useSelector } from 'react-redux';
import { platform } from '../../app/common/platform';
import { logger } from '../../logger/common/logger';
import { RENDERER_WINDOW_TYPE } from '../../window/renderer/windowType';
import type { AppAction } from '../common/actions';
import { type AppDispatch, createAppStore } from '../common/createAppStore';
import { createRelayMiddleware } from '../common/relay';
import type { RootState } from '../common/rootReducer';

/** The page goes on at once; what the back end makes of the action comes back as actions. */
const dispatchToMain = (action: AppAction) => {
  doVuvudud.redux.dispatchToMain(action).catch((error) => {
    logger.log.error(`[STORE] ${action.type} did not reach the back end:`, error);
  });
};

/** This page's store. It follows the back end's from the initial state on. */
export const store = createAppStore({
  platform,
  middleware: [
    createRelayMiddleware(
      RENDERER_WINDOW_TYPE === 'MAIN' ? 'renderer-main' : 'renderer-modal',
      (_to, action) => dispatchToMain(action),
    ),
  ],
});

/** From now on the store takes the actions of the back end and of the other page. */
export function initStore(): void {
  // What the callback returns would be copied back through the bridge: a whole page of search results, for nothing.
  doVuvudud.redux.handleDispatchFromMain((action) => void store.dispatch(action));
  logger.log.info('[STORE] Initialized for process: renderer, window:', RENDERER_WINDOW_TYPE);
}

export const useAppDispatch = useDispatch.withTypes<AppDispatch>();
export const useAppSelector = useSelector.withTypes<RootState>();
