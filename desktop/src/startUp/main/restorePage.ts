import type { BrowserWindow } from 'electron';
import { call, type SagaGenerator, select } from 'typed-redux-saga';
import { introduceUser } from '../../auth/main/session';
import { pushTo } from '../../bridge/main/bridge';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import type { RootState } from '../../entry/common/rootReducer';
import { WindowError } from '../../errors/common/namedErrors';
import { getSession } from '../../session/common/selectors';
import type { Worker } from '../../store/main/runWorkflows';
import { followStateAction } from '../../window/common/actions';

/** A page that dies again so soon will go on doing so. */
const REST = 60_000;

/** Ends when the new page hears the back end. */
export const reloadPage = ({ webContents }: BrowserWindow): Promise<void> =>
  new Promise((resolve) => {
    webContents.once('dom-ready', () => resolve());
    webContents.reload();
  });

const lastDeaths = new WeakMap<BrowserWindow, number>();

/** A page's process may crash or be killed. A new page takes its place and goes on with the back end's state. */
export const restorePage: Worker<'PAGE_GONE'> = function* ({ payload }, services): SagaGenerator<void> {
  const { windowManager } = services;
  const { windowType, reason } = payload;
  const window = windowManager.getBrowserWindow(windowType);
  if (!window) return;
  const failure = new WindowError(`The ${windowType} page has gone: ${reason}`);
  const sinceLast = Date.now() - (lastDeaths.get(window) ?? 0);
  lastDeaths.set(window, Date.now());
  // What nobody catches is reported, and the user may start the program anew.
  if (sinceLast < REST)
    return void setImmediate(() => {
      throw failure;
    });
  logToBugsnag(failure);
  yield* call(reloadPage, window);
  const state = yield* select((root: RootState) => root);
  const follow = { ...followStateAction(state), meta: { rfSource: 'main' } as const };
  pushTo(window.webContents, 'reduxDispatchToRenderer', follow);
  const session = getSession(state);
  if (windowType === 'MAIN' && session) introduceUser(session, services);
};
