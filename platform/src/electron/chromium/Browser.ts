import type { Connection } from './Connection';

/** A window of Chromium as its protocol names it. */
export interface Target {
  targetId: string;
  sessionId: string;
  windowId: number;
}

/** What the windows of one Chromium share. */
export interface Browser {
  connection: Connection;
  headless: boolean;
  /** The text of the script that plays Electron's part in a page. */
  pageScript: string;
  /** Opens an empty window. `gone` is called when it is no more. */
  openTarget(gone: () => void): Promise<Target>;
  /** The user has clicked here. */
  setPointer(x: number, y: number): void;
  /** Takes the focus away from the program's windows. */
  leave(): void;
}
