import { join } from 'node:path';
import type {
  Cookie,
  CookiesGetFilter,
  CookiesSetDetails,
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  Point,
  SaveDialogOptions,
  SaveDialogReturnValue,
  Size,
} from 'electron';
import type { CookieStore, Desk, DisplayArea, FrameEvents, FrameOptions, MenuRow, TrayFace } from '../desk';
import type { Panel, PanelChoice, PanelRow } from '../panel/protocol';
import { ChromiumBrowser } from './ChromiumBrowser';
import { ChromiumFrame } from './ChromiumFrame';
import { FileDialog } from './fileDialog';
import { PanelWindow } from './PanelWindow';

/** How long Chromium may take to write its data down, in milliseconds. */
const endLimit = 2000;

const toPanelRow = ({ type, label, accelerator, enabled, checked, rows }: MenuRow): PanelRow => ({
  type,
  label,
  accelerator,
  enabled,
  checked,
  rows: rows.map(toPanelRow),
});

/** The item that a panel names by its place. */
function findRow(rows: MenuRow[], [index = -1, ...rest]: number[]): MenuRow | undefined {
  const row = rows[index];
  return row && rest.length > 0 ? findRow(row.rows, rest) : row;
}

export interface DeskScripts {
  /** Plays Electron's part in every page. */
  page: string;
  /** Draws menus, tray and dialogs. */
  panel: string;
}

/** The surroundings of the program on a machine that has Chromium in place of Electron. */
export class ChromiumDesk implements Desk {
  readonly #profile: string;
  readonly #scripts: DeskScripts;
  readonly #trays = new Map<number, { face: TrayFace; window: PanelWindow }>();
  readonly #shortcuts = new Map<string, () => void>();
  /** Until the program says otherwise, its end is a failure. */
  #exitCode = 1;
  #launched: Promise<void> | undefined;
  #running: ChromiumBrowser | undefined;
  #displaysChanged: () => void = () => {};
  #pointer: Point = { x: 0, y: 0 };
  #closeMenu: () => void = () => {};
  /** The user's own browser knows nothing of the program's cookies. */
  #outside: string | undefined;

  constructor(profile: string, scripts: DeskScripts) {
    this.#profile = profile;
    this.#scripts = scripts;
  }

  start(): Promise<void> {
    this.#launched ??= this.#launch();
    return this.#launched;
  }

  async #launch(): Promise<void> {
    this.#running = await ChromiumBrowser.launch(this.#profile, this.#scripts.page, () =>
      this.#displaysChanged(),
    );
    // The program ends with its windows, whoever ends them.
    void this.#running.ended.then(() => process.exit(this.#exitCode));
  }

  get #browser(): ChromiumBrowser {
    if (!this.#running) throw new Error('The application is not ready');
    return this.#running;
  }

  end(exitCode: number): void {
    this.#exitCode = exitCode;
    if (!this.#running) process.exit(exitCode);
    setTimeout(() => process.exit(exitCode), endLimit);
    this.#running.close();
  }

  displays = (): DisplayArea[] => (this.#browser.display ? [this.#browser.display] : []);
  watchDisplays(changed: () => void): void {
    this.#displaysChanged = changed;
  }
  pointer = (): Point => this.#pointer;

  openFrame(options: FrameOptions, events: FrameEvents): ChromiumFrame {
    const keys = (pressed: string) => this.#press(pressed, events.keys);
    return new ChromiumFrame(this.#browser, options, { ...events, keys, pressed: (at) => this.#point(at) });
  }

  /** Whoever turns to something else has left the menu. */
  #point(place: Point): void {
    this.#pointer = place;
    this.#closeMenu();
  }

  /** Global shortcuts come before those of the window. */
  #press(keys: string, otherwise: (keys: string) => void = () => {}): void {
    const shortcut = this.#shortcuts.get(keys);
    if (shortcut) shortcut();
    else otherwise(keys);
  }

  #openPanel(
    panel: Panel,
    place: (size: Size) => Point,
    onChoice: (choice: PanelChoice) => void,
  ): PanelWindow {
    return new PanelWindow(this.#browser, this.#scripts.panel, panel, place, onChoice, {
      keys: (keys) => this.#press(keys),
      pressed: (at) => panel.kind !== 'menu' && this.#point(at),
    });
  }

  /** A place where the whole panel is on the display. */
  #inside({ x, y }: Point, { width, height }: Size): Point {
    const area = this.#browser.display?.workArea ?? { x: 0, y: 0, width, height };
    return {
      x: Math.max(area.x, Math.min(x, area.x + area.width - width)),
      y: Math.max(area.y, Math.min(y, area.y + area.height - height)),
    };
  }

  #centred({ width, height }: Size): Point {
    const area = this.#browser.display?.workArea ?? { x: 0, y: 0, width, height };
    const middle = { x: area.x + (area.width - width) / 2, y: area.y + (area.height - height) / 3 };
    return { x: Math.round(middle.x), y: Math.round(middle.y) };
  }

  popUpMenu(rows: MenuRow[], place: Point = this.pointer()): Promise<void> {
    this.#closeMenu();
    return new Promise((resolve) => {
      const panel: Panel = { kind: 'menu', rows: rows.map(toPanelRow) };
      const window = this.#openPanel(
        panel,
        (size) => this.#inside(place, size),
        (choice) => {
          this.#closeMenu();
          if (choice.type === 'row') findRow(rows, choice.place)?.click();
        },
      );
      this.#closeMenu = () => {
        this.#closeMenu = () => {};
        window.close();
        resolve();
      };
    });
  }

  closeMenu(): void {
    this.#closeMenu();
  }

  setTray(id: number, face: TrayFace | undefined): void {
    const shown = this.#trays.get(id);
    if (!face) {
      shown?.window.close();
      this.#trays.delete(id);
      return;
    }
    const { icon, toolTip } = face;
    const panel: Panel = { kind: 'tray', icon, toolTip, rows: face.rows().map(toPanelRow) };
    if (shown) {
      shown.face = face;
      shown.window.show(panel);
      return;
    }
    const corner = { x: Number.MAX_SAFE_INTEGER, y: Number.MAX_SAFE_INTEGER };
    const window = this.#openPanel(
      panel,
      (size) => this.#inside(corner, size),
      (choice) => {
        const current = this.#trays.get(id)?.face;
        if (choice.type === 'row') findRow(current?.rows() ?? [], choice.place)?.click();
        else if (choice.type === 'icon') choice.secondary ? current?.rightClick() : current?.click();
      },
    );
    this.#trays.set(id, { face, window });
  }

  menusChanged(): void {
    for (const [id, { face }] of this.#trays) this.setTray(id, face);
  }

  /** Shows a panel in the middle until its answer is there. */
  #ask<Answer>(
    panel: Panel,
    take: (choice: PanelChoice, window: PanelWindow) => Answer | undefined,
  ): Promise<Answer> {
    return new Promise((resolve) => {
      const window = this.#openPanel(
        panel,
        (size) => this.#centred(size),
        (choice) => {
          const answer = take(choice, window);
          if (answer === undefined) return;
          window.close();
          resolve(answer);
        },
      );
    });
  }

  showMessageBox(options: MessageBoxOptions): Promise<MessageBoxReturnValue> {
    const { message, detail = '', checkboxLabel = '', checkboxChecked = false, defaultId = 0 } = options;
    const buttons = options.buttons?.length ? options.buttons : ['OK'];
    const { cancelId = 0 } = options;
    const panel: Panel = {
      kind: 'message',
      message,
      detail,
      buttons,
      defaultButton: defaultId,
      checkbox: checkboxLabel,
      checked: checkboxChecked,
    };
    return this.#ask(panel, (choice) => {
      if (choice.type === 'button') return { response: choice.index, checkboxChecked: choice.checked };
      return choice.type === 'cancel' ? { response: cancelId, checkboxChecked } : undefined;
    });
  }

  #askFiles(options: (OpenDialogOptions | SaveDialogOptions) & { saves: boolean }): Promise<string[]> {
    const dialog = new FileDialog(options);
    return this.#ask(dialog.panel(), (choice, window) => {
      const answer = dialog.take(choice);
      if (!answer) window.show(dialog.panel());
      return answer;
    });
  }

  async showOpenDialog(options: OpenDialogOptions): Promise<OpenDialogReturnValue> {
    const filePaths = await this.#askFiles({ ...options, saves: false });
    return { canceled: filePaths.length === 0, filePaths };
  }

  async showSaveDialog(options: SaveDialogOptions): Promise<SaveDialogReturnValue> {
    const [filePath = ''] = await this.#askFiles({ ...options, saves: true });
    return { canceled: filePath === '', filePath };
  }

  /** The program may end right afterwards, so a window would not be read. */
  showErrorBox(title: string, content: string): void {
    process.stderr.write(`${title}\n${content}\n`);
  }

  async openAddress(address: string): Promise<void> {
    const { connection } = this.#browser;
    if (!this.#outside) {
      const made = await connection.send<{ browserContextId: string }>('Target.createBrowserContext');
      this.#outside = made.browserContextId;
    }
    await this.#browser.openPlainWindow(address, this.#outside);
  }

  grabShortcut(accelerator: string, pressed: () => void): boolean {
    const { x } = this.#browser;
    if (x && !x.grab(accelerator, pressed)) return false;
    this.#shortcuts.set(accelerator, pressed);
    return true;
  }
  releaseShortcut(accelerator: string): void {
    this.#browser.x?.release(accelerator);
    this.#shortcuts.delete(accelerator);
  }

  readonly cookies: CookieStore = {
    get: async ({ name, domain, url }: CookiesGetFilter) => {
      const { cookies } = await this.#browser.ask<{ cookies: Cookie[] }>(
        url ? 'Network.getCookies' : 'Storage.getCookies',
        url ? { urls: [url] } : {},
      );
      return cookies.filter(
        (cookie) => (!name || cookie.name === name) && (!domain || cookie.domain?.endsWith(domain)),
      );
    },
    set: async ({
      url,
      name = '',
      value = '',
      domain,
      path,
      secure,
      httpOnly,
      expirationDate,
    }: CookiesSetDetails) => {
      const expires = expirationDate;
      await this.#browser.ask('Network.setCookie', {
        url,
        name,
        value,
        domain,
        path,
        secure,
        httpOnly,
        expires,
      });
    },
    remove: async (url: string, name: string) => {
      // By the address alone Chromium deletes only the cookies of that one host, not those of its whole domain.
      for (const { domain, path } of await this.cookies.get({ url, name })) {
        await this.#browser.ask('Network.deleteCookies', { name, domain, path });
      }
    },
  };
}

/** Where Chromium keeps cookies and the pages' storage, inside the program's own data. */
export const profileFolder = (userData: string): string => join(userData, 'Chromium');
