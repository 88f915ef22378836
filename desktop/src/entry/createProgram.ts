import { ipcMain, shell } from 'electron';
import { platform } from '../app/common/platform';
import { getAppDataPath } from '../app/main/paths';
import { createBridge } from '../bridge/main/bridge';
import { createGlobalShortcut } from '../globalShortcut/main/globalShortcut';
import { openLibraryModel } from '../library/main/libraryModel';
import { openLocalSettings } from '../localSettings/main/openLocalSettings';
import type { LogFile } from '../logger/main/logFile';
import { createDisplayWatcher } from '../screen/main/watchDisplayChanges';
import { createMainStore } from '../store/main/createMainStore';
import type { Services } from '../store/main/services';
import { createWindowManager } from '../window/main/windowManager';
import { createNeighbours } from './neighbours';

/** Makes everything in the back end that has a state, and hands each what it works with. Shows and starts nothing. */
export function createProgram(logFile: LogFile) {
  const libraryModel = openLibraryModel(getAppDataPath('realm'));
  const localSettings = openLocalSettings(libraryModel, platform);
  const bridge = createBridge(ipcMain);
  const { store, initStore } = createMainStore(platform);
  const neighbours = createNeighbours(store);
  const { word, trackEvent, markLaunchComplete, openWebappWindow } = neighbours;
  const windowManager = createWindowManager({ store, bridge, word, trackEvent, openWebappWindow });
  const services: Services = {
    store,
    localSettings,
    windowManager,
    globalShortcut: createGlobalShortcut({ store, bridge, windowManager, trackEvent }),
    watchDisplayChanges: createDisplayWatcher(store.dispatch),
    word,
    trackEvent,
    markLaunchComplete,
  };
  return {
    ...services,
    bridge,
    neighbours,
    libraryModel,
    logFile,
    initStore: () => initStore(services, bridge),
    showLogFile: () => shell.showItemInFolder(logFile.getLogFilePath()),
  };
}

export type Program = ReturnType<typeof createProgram>;
