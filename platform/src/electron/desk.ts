import type {
  Cookie,
  CookiesGetFilter,
  CookiesSetDetails,
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  Point,
  Rectangle,
  SaveDialogOptions,
  SaveDialogReturnValue,
  Size,
} from 'electron';
import { recordedDesk } from './recorded/RecordedDesk';

/** What surrounds the program: screen, user and system. Chromium shows it; `RecordedDesk` only keeps it for tests. */
export interface Desk {
  /** Starts what the desk needs. Windows may be opened afterwards. */
  start(): Promise<void>;
  /** Ends the process of the program. */
  end(exitCode: number): void;
  displays(): DisplayArea[];
  /** Calls back whenever a display comes, goes or changes. */
  watchDisplays(changed: () => void): void;
  pointer(): Point;
  openFrame(options: FrameOptions, events: FrameEvents): Frame;
  /** Shows a menu until the user has chosen or left it; at the pointer where no place is given. */
  popUpMenu(rows: MenuRow[], place?: Point): Promise<void>;
  closeMenu(): void;
  /** Items of menus that may be on show have changed. */
  menusChanged(): void;
  /** Shows a tray icon, or takes it away. */
  setTray(id: number, face: TrayFace | undefined): void;
  showMessageBox(options: MessageBoxOptions): Promise<MessageBoxReturnValue>;
  showOpenDialog(options: OpenDialogOptions): Promise<OpenDialogReturnValue>;
  showSaveDialog(options: SaveDialogOptions): Promise<SaveDialogReturnValue>;
  showErrorBox(title: string, content: string): void;
  /** Opens an address outside the program, as the system browser does. */
  openAddress(address: string): Promise<void>;
  /** Adds an extension to the browser of the program's pages, and gives its id. */
  loadExtension(folder: string): Promise<string>;
  /** Answers false when the keys are taken. */
  grabShortcut(accelerator: string, pressed: () => void): boolean;
  releaseShortcut(accelerator: string): void;
  readonly cookies: CookieStore;
}

export interface CookieStore {
  get(filter: CookiesGetFilter): Promise<Cookie[]>;
  set(details: CookiesSetDetails): Promise<void>;
  remove(url: string, name: string): Promise<void>;
}

export interface DisplayArea {
  bounds: Rectangle;
  workArea: Rectangle;
  scaleFactor: number;
}

export interface MenuRow {
  type: 'normal' | 'separator' | 'submenu' | 'checkbox' | 'radio';
  id: string;
  label: string;
  accelerator: string | undefined;
  enabled: boolean;
  checked: boolean;
  rows: MenuRow[];
  click(): void;
}

export interface TrayFace {
  /** The icon as a data address. */
  icon: string;
  toolTip: string;
  rows(): MenuRow[];
  click(): void;
  rightClick(): void;
}

export interface FrameOptions {
  bounds: Rectangle;
  /** The text of the preload script. */
  preload: string;
  transparent: boolean;
  /** Whether the page tells how much room its content wants. */
  reportsPreferredSize: boolean;
}

/** What one window and its page tell. */
export interface FrameEvents {
  /** The user gave the window the focus or took it away. */
  focus(focused: boolean): void;
  /** The user wants to close the window. Answers whether it may. */
  closeRequest(): boolean;
  closed(): void;
  /** The user has moved the window. */
  moved(bounds: Rectangle): void;
  preferredSize(size: Size): void;
  /** The page wants to go to an address. Answers whether it may. */
  navigation(address: string): boolean;
  /** The page wants a further window. Answers whether it may. */
  windowOpen(address: string): boolean;
  domReady(address: string): void;
  loaded(): void;
  titled(title: string): void;
  console(level: 'debug' | 'info' | 'warning' | 'error', message: string): void;
  crashed(): void;
  /** A message of the page's `ipcRenderer`. */
  message(text: string): void;
  /** A message whose answer the page waits for, standing still. */
  question(text: string): Promise<string>;
  /** Keys that the page left unused. */
  keys(accelerator: string): void;
  request(request: PageRequest): Promise<Record<string, string>>;
  /** A server or proxy asks for credentials. Without any it is refused. */
  login(challenge: Challenge): Promise<Credentials | undefined>;
}

/** One window with its page. Calls take effect in their order. */
export interface Frame {
  /** Fails with a `LoadError` when the address can't be reached. */
  load(address: string): Promise<void>;
  reload(): void;
  show(focused: boolean): void;
  hide(): void;
  focus(): void;
  setAlwaysOnTop(flag: boolean): void;
  setBounds(bounds: Rectangle): void;
  send(text: string): void;
  evaluate(code: string): Promise<unknown>;
  /** The page as a PNG picture. */
  capture(): Promise<Buffer>;
  openDevTools(): void;
  close(): void;
  /** Chromium's name for the page, known once the window is there. */
  targetId: string | undefined;
}

export interface PageRequest {
  url: string;
  method: string;
  headers: Record<string, string>;
}

export interface Challenge {
  isProxy: boolean;
  scheme: string;
  host: string;
  port: number;
  realm: string;
  url: string;
}

export interface Credentials {
  username: string;
  password: string;
}

/** Where the module `electron` finds its surroundings. Whoever wants others than a record sets them first. */
export const surroundings: { desk: Desk } = { desk: recordedDesk };
