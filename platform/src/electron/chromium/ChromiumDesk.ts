import { join } from 'node:path';
import type { Point } from 'electron';
import type { Desk, DisplayArea, FrameEvents, FrameOptions } from '../desk';
import { ChromiumBrowser } from './ChromiumBrowser';
import { ChromiumFrame } from './ChromiumFrame';
import { createCookieStore } from './cookies';
import { PanelDesk } from './PanelDesk';

/** How long Chromium may take to write its data down, in milliseconds. */
const endLimit = 2000;

export interface DeskScripts {
  /** Plays Electron's part in every page. */
  page: string;
  /** Draws menus, tray and dialogs. */
  panel: string;
}

/** The surroundings of the program on a machine that has Chromium in place of Electron. */
export class ChromiumDesk extends PanelDesk implements Desk {
  readonly #profile: string;
  readonly #pageScript: string;
  /** Until the program says otherwise, its end is a failure. */
  #exitCode = 1;
  #launched: Promise<void> | undefined;
  #running: ChromiumBrowser | undefined;
  #displaysChanged: () => void = () => {};
  /** The window of the program that had the focus last. */
  #front: ChromiumFrame | undefined;
  /** The user's own browser knows nothing of the program's cookies. */
  #outside: string | undefined;

  constructor(profile: string, scripts: DeskScripts) {
    super(scripts.panel);
    this.#profile = profile;
    this.#pageScript = scripts.page;
  }

  start(): Promise<void> {
    this.#launched ??= this.#launch();
    return this.#launched;
  }

  async #launch(): Promise<void> {
    this.#running = await ChromiumBrowser.launch(this.#profile, this.#pageScript, () =>
      this.#displaysChanged(),
    );
    // The program ends with its windows, whoever ends them.
    void this.#running.ended.then(() => process.exit(this.#exitCode));
  }

  protected get browser(): ChromiumBrowser {
    if (!this.#running) throw new Error('The application is not ready');
    return this.#running;
  }

  end(exitCode: number): void {
    this.#exitCode = exitCode;
    if (!this.#running) process.exit(exitCode);
    setTimeout(() => process.exit(exitCode), endLimit);
    this.#running.close();
  }

  displays = (): DisplayArea[] => (this.browser.display ? [this.browser.display] : []);
  watchDisplays(changed: () => void): void {
    this.#displaysChanged = changed;
  }

  openFrame(options: FrameOptions, events: FrameEvents): ChromiumFrame {
    const keys = (pressed: string) => this.press(pressed, events.keys);
    const focus = (focused: boolean) => {
      if (focused) this.#front = frame;
      events.focus(focused);
    };
    const pressed = (at: Point) => this.point(at);
    const frame = new ChromiumFrame(this.browser, options, { ...events, keys, focus, pressed });
    return frame;
  }

  protected refocus(): void {
    this.#front?.refocus();
  }

  /** The program may end right afterwards, so a window would not be read. */
  showErrorBox(title: string, content: string): void {
    process.stderr.write(`${title}\n${content}\n`);
  }

  async openAddress(address: string): Promise<void> {
    const { connection } = this.browser;
    if (!this.#outside) {
      const made = await connection.send<{ browserContextId: string }>('Target.createBrowserContext');
      this.#outside = made.browserContextId;
    }
    await this.browser.openPlainWindow(address, this.#outside);
  }

  grabShortcut(accelerator: string, pressed: () => void): boolean {
    const { x } = this.browser;
    if (x && !x.grab(accelerator, pressed)) return false;
    this.shortcuts.set(accelerator, pressed);
    return true;
  }
  releaseShortcut(accelerator: string): void {
    this.browser.x?.release(accelerator);
    this.shortcuts.delete(accelerator);
  }

  readonly cookies = createCookieStore((method, params) => this.browser.ask(method, params));
}

/** Where Chromium keeps cookies and the pages' storage, inside the program's own data. */
export const profileFolder = (userData: string): string => join(userData, 'Chromium');
