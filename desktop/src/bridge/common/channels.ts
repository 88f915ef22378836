import type { StyleList } from '@reflorium/shared';
import type {
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron';
import type { PlatformId } from '../../app/common/platform';
import type { PageReport } from '../../bugsnag/common/PageReport';
import type { AppAction } from '../../entry/common/actions';
import type { GlobalShortcutRecord } from '../../localSettings/common/getDefaultSettings';
import type { LogLevel } from '../../logger/common/logger';
import type { TrackEventKey } from '../../mixpanel/common/trackEvents';
import type { ProxyCredentialsReply } from '../../proxy/common/ProxyCredentialsReply';

/*
 * All channels between the pages and the back end. Each is written as a function: its parameters are the values that
 * are sent, and its result is the answer.
 */

/** From a page, which is blocked until it has the answer. Only for values that never change during a run. */
interface Queries {
  appGetElectronVersion(): string;
  appGetPathTo(...parts: string[]): string;
  appGetPlatform(): PlatformId;
  appGetVersion(): string;
  appGetVersionWithRFEnvSuffix(): string;
}

/** From a page, which gets the answer later. */
interface Requests {
  bugsnagSendReport(report: PageReport): void;
  cslStylesReadLocalStyleList(kind: 'custom' | 'common'): StyleList | null;
  proxySendCredentials(reply: ProxyCredentialsReply): void;
  reduxDispatchToMain(action: AppAction): unknown;
  windowOpenSettingsCogMenu(): void;
  windowResizeMainToContentHeight(): void;
  windowShowOpenDialog(options: OpenDialogOptions): OpenDialogReturnValue;
  windowShowSaveDialog(options: SaveDialogOptions): SaveDialogReturnValue;
}

/** From a page, which gets no answer. */
interface OneWayMessages {
  autoUpdaterApplyUpdate(): void;
  autoUpdaterCancelDownload(): void;
  autoUpdaterDownloadUpdate(): void;
  docProcessingSendShuttleToWord(docId: string, shuttle: object): void;
  externalLinkOpen(address: string): void;
  globalShortcutGetRealKeyFromKeyboardLayoutResponse(key: string | null): void;
  globalShortcutUpdate(shortcut: GlobalShortcutRecord): void;
  loggerLog(level: LogLevel, ...values: unknown[]): void;
  loggerShowLogFile(): void;
  mixpanelTrack(eventKey: TrackEventKey, properties?: Record<string, unknown>): void;
  securityOpenPreferences(): void;
  wordPluginRestartWord(): void;
  wordPluginRunWordCommand(command: string): void;
}

/** From the back end to one page, without an answer. */
interface Pushes {
  globalShortcutGetRealKeyFromKeyboardLayout(code: string): void;
  mixpanelIdentifyToRenderer(userId: string): void;
  mixpanelResetToRenderer(): void;
  mixpanelTrackToRenderer(eventKey: string, properties?: Record<string, unknown>): void;
  reduxDispatchToRenderer(action: AppAction): void;
  socketCreateToRenderer(apiKey: string): void;
  socketDestroyToRenderer(): void;
}

type Channels = Queries & Requests & OneWayMessages & Pushes;

export type QueryName = keyof Queries;
export type RequestName = keyof Requests;
export type OneWayName = keyof OneWayMessages;
export type PushName = keyof Pushes;
export type ChannelName = keyof Channels;

export type ValuesOf<Name extends ChannelName> = Parameters<Channels[Name]>;
export type AnswerOf<Name extends ChannelName> = ReturnType<Channels[Name]>;
