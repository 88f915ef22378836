import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ElectronApplication, Page } from 'playwright-core';
import { buildDesktop, builtDesktop, findElectron, packagesFolder } from './builtDesktop';

export interface TestDesktopOptions {
  /** Rows laid over the build's environment table, such as `API_URL`, or `RF_PLATFORM` for "win" or "mac". */
  environment?: Readonly<Record<string, string>>;
  /** The data folder of an earlier test desktop, to start again on what it kept. Else a new one, removed at the end. */
  dataFolder?: string;
  /** Further command line arguments of the program. */
  arguments?: readonly string[];
}

/** What a function that runs inside the back end is given. */
export interface TestProgram<Entry> {
  electron: typeof import('electron');
  /** What the back end's entry exports. */
  entry: Entry;
}

/**
 * A running program of its own: it shares data folder, instance lock, endpoint port and environment table with no
 * other. `Entry` is the type of the back end's entry, `typeof import('../entry/main')`.
 */
export interface TestDesktop<Entry = Record<string, unknown>> extends AsyncDisposable {
  /** The pages of the two windows. */
  readonly pages: Readonly<Record<'MAIN' | 'MODAL', Page>>;
  /** The address of the local endpoint, without a "/" at its end. */
  readonly endpoint: string;
  /** Holds the program's log files, settings and library. */
  readonly dataFolder: string;
  /** For what the other members don't offer: events, further windows, dialogs, menus. */
  readonly application: ElectronApplication;
  /** Runs a function inside the back end. It sees none of the test's variables: hand it a plain value. */
  run<Result, Value = undefined>(
    work: (program: TestProgram<Entry>, value: Value) => Result,
    value?: Value,
  ): Promise<Awaited<Result>>;
  /** Starts the program a second time beside this one, and gives its exit code. */
  startAgain(...furtherArguments: string[]): Promise<number | null>;
  /** The text of the current log file. */
  readLog(): string;
  /** Quits the program as its user would. Fails when it does not end. */
  stop(): Promise<void>;
}

const startLimit = 30_000;
const endLimit = 10_000;

async function findFreePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address();
  server.close();
  await once(server, 'close');
  return typeof address === 'object' && address ? address.port : 0;
}

/** The endpoint opens near the end of the program's start. */
async function waitForEndpoint(endpoint: string, running: ChildProcess): Promise<void> {
  const limit = Date.now() + startLimit;
  while (Date.now() < limit && running.exitCode === null) {
    const answer = await fetch(`${endpoint}/test/ping`).catch(() => undefined);
    if (answer) return;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error('The program has not opened its local endpoint');
}

/** The built program once more, with an environment table of its own. */
function layProgram(folder: string, environment: Readonly<Record<string, string>>): void {
  cpSync(builtDesktop, folder, { recursive: true, filter: (path) => path !== join(builtDesktop, 'static') });
  symlinkSync(join(builtDesktop, 'static'), join(folder, 'static'));
  symlinkSync(packagesFolder, join(folder, 'node_modules'));
  const built = JSON.parse(readFileSync(join(builtDesktop, 'environment.json'), 'utf8'));
  const table = { ...built, ...environment };
  writeFileSync(join(folder, 'environment.json'), JSON.stringify(table));
  writeFileSync(join(folder, 'environment.js'), `globalThis.rfEnvironment = ${JSON.stringify(table)};\n`);
}

/** After a hard end Chromium may still write for a moment. */
async function removeFolder(folder: string): Promise<void> {
  for (let tries = 20; ; tries--) {
    try {
      rmSync(folder, { recursive: true, force: true });
      return;
    } catch (error) {
      if (tries === 0) throw error;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }
}

/** The page of one of the program's two windows, once it has loaded. */
async function findPage(application: ElectronApplication, type: 'MAIN' | 'MODAL'): Promise<Page> {
  const isWanted = (page: Page) => page.url().includes(`windowType=${type}`);
  for (;;) {
    const page = application.windows().find(isWanted);
    if (page) {
      await page.waitForLoadState();
      return page;
    }
    await application.waitForEvent('window', { timeout: startLimit }).catch((error: Error) => {
      // It may have come while the others were looked through.
      if (!application.windows().some(isWanted)) throw error;
    });
  }
}

export async function startTestDesktop<Entry = Record<string, unknown>>(
  options: TestDesktopOptions = {},
): Promise<TestDesktop<Entry>> {
  const { _electron } = await import('playwright-core');
  await buildDesktop();
  const folder = mkdtempSync(join(tmpdir(), 'reflorium-test-'));
  const dataFolder = options.dataFolder ?? join(folder, 'data');
  const scratch = join(folder, 'scratch');
  mkdirSync(dataFolder, { recursive: true });
  mkdirSync(scratch);
  const port = await findFreePort();
  const endpoint = `http://127.0.0.1:${port}`;
  const program = join(folder, 'program');
  layProgram(program, { RF_ENV: 'test', WORD_PORT: String(port), ...options.environment });

  const executablePath = findElectron();
  const commandLine = [program, `--user-data-dir=${dataFolder}`, '--headless', '--end-with-parent'];
  const env = { ...process.env, TMPDIR: scratch } as Record<string, string>;
  const args = [...commandLine, ...(options.arguments ?? [])];
  const application = await _electron
    .launch({ executablePath, args, env, timeout: startLimit })
    .catch(async (error: unknown) => {
      await removeFolder(folder);
      throw error;
    });
  const running = application.process();
  const ended = once(running, 'exit');
  const readLog = () => readFileSync(join(dataFolder, 'reflorium-logs.txt'), 'utf8');

  async function stop(): Promise<void> {
    void application.close().catch(() => {});
    const late = new Promise<'late'>((resolve) => setTimeout(resolve, endLimit, 'late').unref());
    const outcome = await Promise.race([ended, late]);
    if (outcome === 'late') {
      running.kill('SIGKILL');
      await ended;
    }
    await removeFolder(folder);
    if (outcome === 'late') throw new Error(`The program did not quit within ${endLimit / 1000} seconds`);
  }

  try {
    const [main, modal] = await Promise.all([
      findPage(application, 'MAIN'),
      findPage(application, 'MODAL'),
      waitForEndpoint(endpoint, running),
    ]);
    return {
      pages: { MAIN: main, MODAL: modal },
      endpoint,
      dataFolder,
      application,
      readLog,
      stop,
      [Symbol.asyncDispose]: stop,
      run: (work, value) =>
        application.evaluate(
          (electron, [source, given]) => {
            const entry = (globalThis as { programEntry?: unknown }).programEntry;
            // biome-ignore lint/security/noGlobalEval: a function crosses to the other process as its text
            return globalThis.eval(`(${source})`)({ electron, entry }, given);
          },
          [String(work), value] as const,
        ),
      async startAgain(...further) {
        const second = spawn(executablePath, [...commandLine, ...further], { env, stdio: 'ignore' });
        const [exitCode] = await once(second, 'exit');
        return exitCode;
      },
    };
  } catch (error) {
    await stop().catch(() => {});
    throw error;
  }
}
