import type { GlobalShortcut } from '../../globalShortcut/main/globalShortcut';
import type { LocalSettingsStore } from '../../localSettings/main/localSettings';
import type { WindowManager } from '../../window/main/windowManager';
import type { WordServices } from '../../word/main/wordServices';
import type { AppStore } from '../common/createAppStore';

/** What workflows and side effects work with beside the state. The back end's entry makes each of them. */
export interface Services {
  store: AppStore;
  windowManager: WindowManager;
  globalShortcut: GlobalShortcut;
  localSettings: LocalSettingsStore;
  /** Watches from now on how wide the displays are. */
  watchDisplayChanges(): void;
  /** From now on a crash is no failure to start. */
  markLaunchComplete(): void;
  trackEvent(eventKey: string, properties?: Record<string, unknown>): void;
  word: WordServices;
}
