import type { BrowserWindow, Display, WebContents } from 'electron';
import type { WindowType } from '../common/state';

/** Owns the two windows, the tray and the menus. */
export interface WindowManager {
  /** Creates both windows hidden; ends when both pages have loaded. */
  createBrowserWindows(): Promise<void>;
  /** Centres the main window, handles the application's events and shows menu and tray. */
  makeAppReadyToUse(): void;

  getBrowserWindow(type: WindowType): BrowserWindow | null;
  /** The page to push to. Null, with a warning in the log, when there is none or the program is closing. */
  getWindowWebContents(type: WindowType): WebContents | null;
  getWindowWebContentsOrThrow(type: WindowType): WebContents;
  getBrowserWindowDisplay(type: WindowType): Display;
  centerBrowserWindow(type: WindowType, width: number): void;
  /** From now on a close request closes a window instead of hiding it. */
  allowClose(): void;

  setMenuItemsEnabled(enabled: boolean): void;
  setMenuItemsVisible(items: { showSignIn: boolean; showWebapp: boolean }): void;
  setTrayAccelerator(accelerator: string): void;
  setTrayIcon(icon: 'default' | 'syncing'): void;

  /** Answers the channel "windowOpenSettingsCogMenu". */
  openSettingsCogMenu(): void;
  /** Answers the channel "windowResizeMainToContentHeight". */
  resizeMainToContentHeight(): void;
}
