import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ownFile } from '../ownFile';

const program = ownFile('bin/wordHelper.mjs');
/** What the program starts on each system. */
const names = ['rf-mac', 'rf-win.exe'];

export interface HelperAnswer {
  message: string;
  details?: string;
}

/** What the helper does after a command. */
type Step = { out: string } | { err: string } | { pause: number } | { exit: number };

/** How the helper may answer. All but the first happen to users too. */
const manners = {
  properly: (line: string) => [{ out: line }],
  inPieces: (line: string) => [{ out: line.slice(0, 9) }, { pause: 30 }, { out: line.slice(9) }],
  withoutLineFeed: (line: string) => [{ out: line.trimEnd() }],
  withEmptyLines: (line: string) => [{ out: `\r\n${line}\r\n` }],
  late: (line: string) => [{ pause: 1000 }, { out: line }],
  never: () => [],
  withWarning: (line: string) => [{ err: 'objc[1]: Class is implemented in both\n' }, { out: line }],
  byDying: () => [{ exit: 1 }],
} satisfies Record<string, (line: string) => Step[]>;
export type Manner = keyof typeof manners;

const started = '{"message":"word-bridge-started"}\n';

/**
 * The program through which Word is reached. It runs on its own, as a child of whoever starts it, and asks Word on a line
 * of this helper's what to do.
 */
export class Helper {
  readonly #folder = mkdtempSync(join(tmpdir(), 'reflorium-word-'));
  readonly #address =
    process.platform === 'win32' ? `\\\\.\\pipe\\${this.#folder}` : join(this.#folder, 'line');
  readonly #answer: (command: string) => Promise<HelperAnswer>;
  readonly #manners = new Map<string, Manner>();
  readonly #server: Server;
  /** Where Word looks for templates when it starts. */
  readonly startupFolder = join(this.#folder, 'Startup');
  /** The process that the program has started last. */
  process: number | undefined;

  constructor(answer: (command: string) => Promise<HelperAnswer>) {
    this.#answer = answer;
    mkdirSync(this.startupFolder);
    this.#server = createServer((socket) => this.#serve(socket)).listen(this.#address);
  }

  /** Each line has a connection of its own. */
  #serve(socket: Socket): void {
    // A helper may be killed while it waits.
    socket.on('error', () => {});
    let text = '';
    socket.setEncoding('utf8').on('data', (piece: string) => {
      text += piece;
      if (text.endsWith('\n')) void this.#reply(socket, JSON.parse(text));
    });
  }

  async #reply(socket: Socket, { line, process }: { line: string; process: number }): Promise<void> {
    if (line === 'start') this.process = process;
    const answer = line === 'start' ? started : `${JSON.stringify(await this.#answer(line))}\n`;
    const manner = this.#manners.get(line) ?? 'properly';
    this.#manners.delete(line);
    socket.end(JSON.stringify(manners[manner](answer)));
  }

  /** Lays the helper where a program looks for it, given the folder of its resources. */
  install(resources: string): void {
    const bin = join(resources, 'bin');
    mkdirSync(bin, { recursive: true });
    const quote = (text: string) => `'${text.replaceAll("'", "'\\''")}'`;
    const command = [process.execPath, program, this.#address].map(quote).join(' ');
    for (const name of names) {
      writeFileSync(join(bin, name), `#!/bin/sh\nexec ${command} "$@"\n`);
      chmodSync(join(bin, name), 0o755);
    }
  }

  /** Answers a command, or "start", otherwise than it should, once. */
  answerOddly(command: string, manner: Manner): void {
    this.#manners.set(command, manner);
  }

  /** Ends the helper's process, if it still runs. */
  kill(): void {
    try {
      if (this.process !== undefined) process.kill(this.process, 'SIGKILL');
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ESRCH') throw error;
    }
  }

  close(): void {
    this.#server.close();
    rmSync(this.#folder, { recursive: true, force: true });
  }
}
