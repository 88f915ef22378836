import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { findChromium, findDisplay, switches } from '../electron/chromium/launchChromium';
import { createExample } from './example';
import { type Program, Word } from './Word';
import { serveWindow } from './window/serveWindow';

export interface WordWindowOptions {
  program: Program;
  /** Where the program looks for what an installer lays beside it. */
  resources: string;
  /** Keeps the document from one start to the next. */
  folder: string;
}

/** Where Chromium is not to be had, the user's browser shows the page. */
const browsers: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  darwin: ['open'],
  win32: ['cmd', '/c', 'start', ''],
};

/** Shows a page as a window of its own. */
function showPage(address: string, profile: string): ChildProcess {
  const [command, ...given] = browsers[process.platform] ?? [
    findChromium(),
    ...switches,
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    `--user-data-dir=${profile}`,
    '--window-position=30,60',
    '--window-size=860,760',
  ];
  const page = process.platform === 'linux' ? `--app=${address}` : address;
  const env = { ...process.env, XDG_CONFIG_HOME: profile };
  return spawn(command!, [...given, page], { stdio: 'ignore', env });
}

/** Opens a document to try the program with, for somebody who has no Word. It is there again at the next start. */
export async function openWordWindow({ program, resources, folder }: WordWindowOptions): Promise<void> {
  // The program's windows belong on the same screen.
  if (process.platform === 'linux') process.env.DISPLAY = (await findDisplay()) ?? '';
  const word = new Word(process.platform === 'win32' ? 'win' : 'mac');
  mkdirSync(folder, { recursive: true });
  const path = join(folder, 'First citations.docx');
  if (!existsSync(path)) createExample().save(path);
  await word.open(path);
  word.program = program;
  word.helper.install(resources);
  const { address } = await serveWindow(word);
  const isSeen = process.platform !== 'linux' || process.env.DISPLAY !== '';
  const shown = isSeen ? showPage(address, join(folder, 'window')) : undefined;
  if (!shown) console.log(`Word's document is at ${address}`);
  process.on('exit', () => {
    for (const document of word.documents) if (document.path !== '') document.save();
    shown?.kill();
    word.helper.close();
    for (const fault of word.faults) console.error(`Word refused: ${fault}`);
  });
}
