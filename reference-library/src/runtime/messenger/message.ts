import type { BrowserTab } from '../../browser';
import { keySummary } from '../objects';
import type { VersionInfo } from '../versioning';

/** The one form of message between the windows of the product. Members that nobody here knows travel too. */
export interface PortMessage {
  /** The window that sends it. */
  source?: string;
  isFromReflorium?: true;
  source_guid?: string;
  /** The one window that is to take it. */
  targetId?: string;
  /** The browser tab that it goes to. */
  targetTab?: number;
  /** Calls a function of the receiving window. */
  fn?: string;
  args?: unknown;
  callbackId?: string;
  loadingMessage?: string;
  loadingMessageDelay?: number;
  isCallbackResponse?: true;
  callbackArgs?: unknown[];
  /** Asks for an echo, to see that the port works. */
  requestReceipt?: string;
  sendReceipt?: string;
  tab?: BrowserTab;
  fromOutsideExtension?: true;
  /** The web app wants no notice when nobody takes this one. */
  backgroundPing?: boolean;
  session?: object;
  sessionInfoRequest?: boolean;
  clearSession?: boolean;
  version_info?: VersionInfo;
  webAppReady?: boolean;
  reloadLibraryView?: boolean;
  [member: string]: unknown;
}

export type Reply = (...results: unknown[]) => void;

/** A message with what its sender keeps: who takes the reply, and how many milliseconds it may take. */
export type OutgoingMessage = PortMessage & { callback?: Reply; timeout?: number };

/** The message in a line of a log. */
export const summarize = (message: PortMessage): string =>
  keySummary(message) + (message.fn ? `, app function "${message.fn}"` : '');

export const asList = (value: unknown): unknown[] => (value === undefined ? [] : [value].flat(1));
