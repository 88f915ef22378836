import type { Surface } from './surface';

/** What the page's side of Electron tells the frame that shows the page. */
export type Report =
  | { type: 'started' }
  | { type: 'connected' }
  | { type: 'message'; text: string }
  | { type: 'ask'; id: number; text: string }
  | { type: 'size'; width: number; height: number }
  | { type: 'surfaces'; surfaces: Surface[] }
  | { type: 'focus'; focused: boolean }
  | { type: 'pointer'; x: number; y: number }
  | { type: 'keys'; keys: string }
  | { type: 'open'; address: string }
  | { type: 'drag'; x: number; y: number };

export interface PageOptions {
  /** Where the page may open a socket for its messages. */
  socketAddress: string;
  reportsPreferredSize: boolean;
  reportsSurfaces: boolean;
  /** Whether a user's wish to close the window has to be asked about first. */
  guardsClose: boolean;
}

/** The function that takes reports out of the page. It is gone from the page before any other code runs. */
export const reporterName = 'electronReport';
/** The function that takes messages into the page. */
export const receiverName = 'electronReceive';
/** The event that tells the page that the program itself sends it elsewhere. */
export const leaveEvent = 'electron-leave';
/** The first text on a page's socket: the back end has all that went another way. */
export const changeOverMark = '';
/** A page that waits for an answer requests this path of its own origin, ended by the question's number. */
export const answerPath = '/electron-answer/';
