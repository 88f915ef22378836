import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type RecordedFrame, recordedDesk, type Word } from '@reflorium/platform';
import { app, ipcMain } from 'electron';
import { afterAll, vi } from 'vitest';
import { createApi } from '../src/api/common/createApi';
import { platform } from '../src/app/common/platform';
import { getAppVersionWithEnvSuffix, getResourcePath } from '../src/app/main/paths';
import { getUserDataOrThrow } from '../src/auth/common/selectors';
import type { AutoUpdater } from '../src/autoUpdater/main/createAutoUpdater';
import { createBridge } from '../src/bridge/main/bridge';
import type { CrossFetch } from '../src/crossFetch/common/crossFetch';
import { createCslBridge } from '../src/csl/main/createCslBridge';
import { createLocaleStore } from '../src/csl/main/localeStore';
import { createStyleStore } from '../src/csl/main/styleStore';
import { createDisplayWatcher } from '../src/displays/main/watchDisplayChanges';
import { createGlobalShortcut } from '../src/globalShortcut/main/globalShortcut';
import { createReferenceServices } from '../src/library/main/createReferenceServices';
import { openLibraryModel } from '../src/library/main/libraryModel';
import { createReferenceFiles } from '../src/library/main/referenceFiles/createReferenceFiles';
import { openLocalSettings } from '../src/localSettings/main/openLocalSettings';
import type { AppAction } from '../src/store/common/actions';
import { createAppStore } from '../src/store/common/createAppStore';
import { createRelayMiddleware } from '../src/store/common/relay';
import { createMainStore } from '../src/store/main/createMainStore';
import type { Services } from '../src/store/main/services';
import { reactWindowRenderedAction } from '../src/window/common/actions';
import { isWindowWaitingForRender } from '../src/window/common/selectors';
import type { WindowType } from '../src/window/common/state';
import { createWindowManager } from '../src/window/main/windowManager';
import { createWordServices } from '../src/word/main/createWordServices';
import { type RequestHandler, startEndpoint } from '../src/word/main/endpoint';
import { type AnswerCommand, playHelper } from './playHelper';
import { startCslWorker, startReferenceWorker } from './startWorker';

/** The store of a page, which answers the back end as a page does. */
function playPage(frame: RecordedFrame, windowType: WindowType) {
  const received: AppAction[] = [];
  const page = { received, drawingTime: 0, answers: true };
  const store = createAppStore({
    platform,
    checkPlainData: true,
    middleware: [
      createRelayMiddleware(windowType === 'MAIN' ? 'renderer-main' : 'renderer-modal', (_to, action) => {
        frame.invokeFromPage('reduxDispatchToMain', action);
      }),
    ],
  });
  frame.onPush = (channel, value) => {
    if (channel !== 'reduxDispatchToRenderer') return;
    const action = value as AppAction;
    const waited = isWindowWaitingForRender(store.getState(), windowType);
    received.push(action);
    store.dispatch(action);
    if (!page.answers || waited || !isWindowWaitingForRender(store.getState(), windowType)) return;
    const answer = () => store.dispatch(reactWindowRenderedAction(windowType));
    if (page.drawingTime > 0) setTimeout(answer, page.drawingTime);
    else answer();
  };
  return { ...store, page, frame };
}

export interface RecordedOptions {
  /** The Word that the program works with, by a real helper and its endpoint. */
  word?: Word;
  /** What the helper answers when there is no Word. */
  answerCommand?: AnswerCommand;
}

const agree: AnswerCommand = () => '{"message":"ok"}';

/** As much of a built program as is read from disk. Call it outside tests. */
export function makeProgramFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'reflorium-test-'));
  mkdirSync(join(folder, 'preload'));
  writeFileSync(join(folder, 'preload', 'preload.cjs'), '');
  writeFileSync(join(folder, 'package.json'), '{ "appId": "test" }');
  const environment = { ...globalThis.rfEnvironment, WORD_PORT: '0' };
  writeFileSync(join(folder, 'environment.json'), JSON.stringify(environment));
  symlinkSync(fileURLToPath(new URL('../static', import.meta.url)), join(folder, 'static'));
  afterAll(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Lays the helper beside the program, and opens an endpoint for the template. */
async function connectWord(word: Word, handleWordRequest: RequestHandler) {
  word.helper.install(getResourcePath());
  const server = await startEndpoint(0, handleWordRequest);
  word.program = { port: (server.address() as AddressInfo).port, version: getAppVersionWithEnvSuffix() };
  afterAll(() => void server.close());
}

/** Call it once in a test file, outside its tests. The back end with its store, workflows, windows and menus on a desk of records, and a store for each page. */
export async function startRecordedProgram({ word: userWord, answerCommand }: RecordedOptions = {}) {
  await app.whenReady();
  vi.spyOn(app, 'getAppPath').mockReturnValue(makeProgramFolder());
  const bridge = createBridge(ipcMain);
  const { store, initStore } = createMainStore(platform);
  const trackEvent = vi.fn();
  const openWebappWindow = vi.fn();
  const libraryModel = openLibraryModel(join(app.getAppPath(), 'realm'));
  /** Answers for the online service, which can't be reached until a test says so. */
  const fetch = vi.fn<CrossFetch>().mockRejectedValue(new Error('net::ERR_INTERNET_DISCONNECTED'));
  const api = createApi({ fetch, store });
  const references = createReferenceServices(libraryModel, () => getUserDataOrThrow(store.getState()));
  const citationData = {
    cslBridge: createCslBridge(startCslWorker),
    localeStore: createLocaleStore(api.backendClient),
    styleStore: createStyleStore(api.backendClient),
  };
  const word = createWordServices({
    ...references,
    ...citationData,
    store,
    bridge,
    libraryModel,
    api,
    trackEvent,
    showLogFile: vi.fn(),
    startHelper: userWord ? undefined : () => playHelper(answerCommand ?? agree),
  });
  const windowManager = createWindowManager({ store, bridge, word, trackEvent, openWebappWindow });
  const services = {
    ...references,
    ...citationData,
    store,
    windowManager,
    word,
    trackEvent,
    globalShortcut: createGlobalShortcut({ store, bridge, windowManager, trackEvent }),
    libraryModel,
    localSettings: openLocalSettings(libraryModel, platform),
    api,
    referenceFiles: createReferenceFiles(startReferenceWorker),
    autoUpdater: { runUpdateCheck: vi.fn() } as Partial<AutoUpdater> as AutoUpdater,
    cancelSync: vi.fn(),
    identifyUser: vi.fn(),
    resetAnalytics: vi.fn(),
    setUser: vi.fn(),
    unsetUser: vi.fn(),
    watchDisplayChanges: createDisplayWatcher(store.dispatch),
    markLaunchComplete: vi.fn(),
  } satisfies Services;
  initStore(services, bridge);
  const first = recordedDesk.frames.length;
  await windowManager.createBrowserWindows();
  windowManager.makeAppReadyToUse();
  const [main, modal] = recordedDesk.frames.slice(first);
  if (userWord) await connectWord(userWord, word.handleWordRequest);
  return {
    ...services,
    bridge,
    fetch,
    pages: { MAIN: playPage(main!, 'MAIN'), MODAL: playPage(modal!, 'MODAL') },
  };
}
