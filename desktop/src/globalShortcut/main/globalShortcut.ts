import { sleep } from '@reflorium/shared';
import { globalShortcut } from 'electron';
import { platform } from '../../app/common/platform';
import { type Bridge, pushTo } from '../../bridge/main/bridge';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import type { AppStore } from '../../entry/common/createAppStore';
import { updateLocalSettingsAction } from '../../localSettings/common/actions';
import { type GlobalShortcutRecord, getDefaultSettings } from '../../localSettings/common/getDefaultSettings';
import { logger } from '../../logger/common/logger';
import type { TrackEventKey } from '../../mixpanel/common/trackEvents';
import type { WindowManager } from '../../window/main/windowManager';
import { triggerCommandAction } from '../../wordWire/common/actions';
import { canBeShortcut } from '../common/canBeShortcut';
import { isKey } from '../common/keyHelpers';
import { isEditingGlobalShortcut } from '../common/selectors';

export interface GlobalShortcutServices {
  store: AppStore;
  bridge: Bridge;
  windowManager: Pick<WindowManager, 'getWindowWebContentsOrThrow' | 'setTrayAccelerator'>;
  trackEvent(eventKey: TrackEventKey): void;
}

/** How long a registration waits for the page to name the key. The tray shows it later, too. */
const LAYOUT_ANSWER_LIMIT = 3000;

const log = (...values: unknown[]) => logger.log.info('[GLOBAL SHORTCUT]', ...values);

/** The key combination that opens the citation dialog from any application. */
export function createGlobalShortcut({ store, bridge, windowManager, trackEvent }: GlobalShortcutServices) {
  /** Of this process. */
  let registeredAccelerators: string[] = [];

  function onGlobalShortcut() {
    if (isEditingGlobalShortcut(store.getState())) {
      logger.log.verbose('[GLOBAL SHORTCUT] Triggered while being edited, ignoring');
      return;
    }
    store.dispatch(triggerCommandAction('AddOrEditCitation'));
    trackEvent('open-citation-dialog:keyboard-shortcut');
  }

  /** The letter that the current keyboard layout puts on a key. Only a page can tell. */
  function askKeyboardLayoutKey(code: string): Promise<string | null> {
    const page = windowManager.getWindowWebContentsOrThrow('MAIN');
    return new Promise((resolve) => {
      const stop = bridge.listen('globalShortcutGetRealKeyFromKeyboardLayoutResponse', ([key]) => {
        stop();
        resolve(key);
      });
      pushTo(page, 'globalShortcutGetRealKeyFromKeyboardLayout', code);
    });
  }

  /** The accelerator keeps the physical key; the tray shows what is printed on it. */
  async function showInTray({ accelerator, code }: GlobalShortcutRecord) {
    const key = platform === 'mac' && isKey(code) ? await askKeyboardLayoutKey(code) : null;
    // A late answer must not bring back a shortcut that has been replaced.
    if (registeredAccelerators.at(-1) !== accelerator) return;
    // Menus show no letters of other alphabets, whose keyboards bear the Latin ones too.
    const text = key && /^[!-~]$/.test(key) ? accelerator.replace(/\+[^+]*$/, () => `+${key}`) : accelerator;
    logger.log.verbose('[GLOBAL SHORTCUT] Showing accelerator in tray', text);
    windowManager.setTrayAccelerator(text);
  }

  /** Gives false when another program has the shortcut, or the system can't make one of it. */
  function register({ accelerator }: GlobalShortcutRecord): boolean {
    try {
      log('Registering accelerator', accelerator);
      const registered = globalShortcut.register(accelerator, onGlobalShortcut);
      log(registered ? 'Registered' : 'Already taken');
      if (registered) registeredAccelerators.push(accelerator);
      return registered;
    } catch (error) {
      logToBugsnag(error);
      return false;
    }
  }

  /** Earlier versions also took keys that every program needs. Whoever has chosen such ones gets the usual shortcut. */
  function replaceForbidden(shortcut: GlobalShortcutRecord): GlobalShortcutRecord {
    if (canBeShortcut(shortcut)) return shortcut;
    log('Not for the whole computer', shortcut.accelerator);
    const { globalShortcut: usual } = getDefaultSettings(platform);
    store.dispatch(updateLocalSettingsAction({ globalShortcut: usual }));
    return usual;
  }

  /** Takes the shortcut that the user chose in an earlier run. */
  async function registerGlobalShortcut(stored: GlobalShortcutRecord): Promise<boolean> {
    const shortcut = replaceForbidden(stored);
    if (!register(shortcut)) return false;
    await Promise.race([showInTray(shortcut).catch(logToBugsnag), sleep(LAYOUT_ANSWER_LIMIT)]);
    return true;
  }

  /** The old shortcut stays in force when the new one can't be had. */
  function updateGlobalShortcut(shortcut: GlobalShortcutRecord): void {
    if (!register(shortcut)) return;
    for (const accelerator of registeredAccelerators) {
      if (accelerator === shortcut.accelerator) continue;
      log('Removing old accelerator', accelerator);
      globalShortcut.unregister(accelerator);
    }
    registeredAccelerators = [shortcut.accelerator];
    showInTray(shortcut).catch(logToBugsnag);
    store.dispatch(updateLocalSettingsAction({ globalShortcut: shortcut }));
  }

  bridge.listen('globalShortcutUpdate', ([shortcut]) => updateGlobalShortcut(shortcut));

  return { registerGlobalShortcut, updateGlobalShortcut };
}

export type GlobalShortcut = ReturnType<typeof createGlobalShortcut>;
