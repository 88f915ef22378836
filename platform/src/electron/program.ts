import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** The program that runs on this module. A start script fills it in; without one it is a test's own process. */
export const program = {
  /** Holds the program's package.json. */
  folder: process.cwd(),
  name: 'test',
  version: '0.0.0',
  /** The command line as the program sees it, its own file first. */
  commandLine: process.argv,
  /** What Node is given to start the program, before the arguments of the program itself. */
  launcher: [] as string[],
  userData: join(tmpdir(), `electron-${process.ppid}-${process.pid}`),
  /** Done when the program's own code has loaded; the application is ready no sooner. */
  loaded: Promise.resolve(),
};
