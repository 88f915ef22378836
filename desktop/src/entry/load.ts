import { app, net } from 'electron';
import { openLogFile } from '../logger/main/logFile';
import { createSyncOverrides } from '../sync/main/syncOverrides';
import type { Program } from './createProgram';

/** Loads the program, unless it runs already: then that one hears of the second start and this one ends. */
export async function load(): Promise<Program | undefined> {
  const logFile = openLogFile({ folder: app.getPath('userData'), toConsole: !app.isPackaged });
  if (!app.requestSingleInstanceLock()) {
    app.exit(0);
    return undefined;
  }
  let program: Program | undefined;
  globalThis.syncOverrides = createSyncOverrides({
    fetch: (address, request) => net.fetch(address, request),
    getSettings: () => program?.localSettings.getSettings() ?? { timestamp_offset: 0 },
  });
  const { createProgram } = await import('./createProgram');
  program = createProgram(logFile);
  return program;
}
