import { app, shell } from 'electron';
import { startBugsnag } from '../bugsnag/main/startBugsnag';
import { openLogFile } from '../logger/main/logFile';
import { createSyncOverrides } from '../sync/main/syncOverrides';
import type { Program } from './createProgram';

/** Loads the program, unless it runs already: then that one hears of the second start and this one ends. */
export async function load(): Promise<Program | undefined> {
  const logFile = openLogFile({ folder: app.getPath('userData'), toConsole: !app.isPackaged });
  const showLogFile = () => shell.showItemInFolder(logFile.getLogFilePath());
  // First of all, so that what fails from here on is reported.
  const crashReports = startBugsnag({ logFile, showLogFile });
  if (!app.requestSingleInstanceLock()) {
    app.exit(0);
    return undefined;
  }
  let program: Program | undefined;
  globalThis.syncOverrides = createSyncOverrides({
    // A sync begins long after the program is there.
    fetch: (address, request) => program!.fetch(address, request),
    getSettings: () => program?.localSettings.getSettings() ?? { timestamp_offset: 0 },
  });
  const { createProgram } = await import('./createProgram');
  program = createProgram(crashReports, showLogFile);
  return program;
}
