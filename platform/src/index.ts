export type { MenuRow, TrayFace } from './electron/desk';
export { type RecordedDesk, recordedDesk } from './electron/recorded/RecordedDesk';
export type { RecordedFrame } from './electron/recorded/RecordedFrame';
export { startTestDesktop, type TestDesktop, type TestDesktopOptions, type TestProgram } from './testDesktop';
