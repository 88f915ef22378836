export { findChromium } from './electron/chromium/launchChromium';
export type { MenuRow, TrayFace } from './electron/desk';
export { type RecordedDesk, recordedDesk } from './electron/recorded/RecordedDesk';
export type { RecordedFrame } from './electron/recorded/RecordedFrame';
export type { InsideProgram, RunningProgram } from './runProgram';
export { type OnlineService, startOnlineService } from './service/startOnlineService';
export { startTestDesktop, type TestDesktop, type TestDesktopOptions } from './testDesktop';
export type { OpenDocument } from './word/docx/OpenDocument';
export { Word } from './word/Word';
