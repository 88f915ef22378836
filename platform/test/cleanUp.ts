import { afterAll, vi } from 'vitest';
import { app, BrowserWindow, globalShortcut, ipcMain, Menu, screen, session } from '../src/electron/module';
import { recordedDesk } from '../src/electron/recorded/RecordedDesk';

/** Ends what a test file has started of a program: the next one finds Electron as after a start. */
function endProgram(): void {
  app.removeAllListeners();
  // Else the application would quit with its last window.
  app.on('window-all-closed', () => {});
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  for (const emitter of [app, ipcMain, screen]) emitter.removeAllListeners();
  ipcMain.removeHandlers();
  globalShortcut.unregisterAll();
  Menu.setApplicationMenu(null);
  session.defaultSession.webRequest.onBeforeSendHeaders(null);
  app.stay();
  recordedDesk.clear();
}

/** Many test files share a process, so each gives back what it has replaced there. */
afterAll(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  endProgram();
});
