import { platform } from '../app/common/platform';
import {
  electronVersion,
  getAppVersion,
  getAppVersionWithEnvSuffix,
  getResourcePath,
} from '../app/main/paths';
import type { Bridge } from '../bridge/main/bridge';
import { openExternalLink } from '../externalLink/main/openExternalLink';
import { logger } from '../logger/common/logger';
import { openSecurityPreferences } from '../security/main/openSecurityPreferences';
import type { Neighbours } from './neighbours';

/** Serves the channels that no feature serves itself. */
export function registerIpcHandlers(
  bridge: Bridge,
  { word, updater, trackEvent, readStyleList }: Neighbours,
  showLogFile: () => void,
): void {
  bridge.answer('appGetElectronVersion', () => electronVersion);
  bridge.answer('appGetPathTo', (parts) => getResourcePath(...parts));
  bridge.answer('appGetPlatform', () => platform);
  bridge.answer('appGetVersion', getAppVersion);
  bridge.answer('appGetVersionWithRFEnvSuffix', getAppVersionWithEnvSuffix);

  bridge.listen('autoUpdaterApplyUpdate', updater.applyUpdate);
  bridge.listen('autoUpdaterCancelDownload', updater.cancelDownload);
  bridge.listen('autoUpdaterDownloadUpdate', updater.downloadUpdate);
  bridge.handle('cslStylesReadLocalStyleList', ([kind]) => readStyleList(kind === 'custom', 'local'));
  bridge.listen('externalLinkOpen', ([address]) => openExternalLink(address));
  bridge.listen('loggerLog', ([level, ...values]) => logger.log[level](...values, { source: 'renderer' }));
  bridge.listen('loggerShowLogFile', showLogFile);
  bridge.listen('mixpanelTrack', ([eventKey, properties]) => trackEvent(eventKey, properties));
  bridge.listen('securityOpenPreferences', openSecurityPreferences);
  bridge.listen('wordPluginRestartWord', word.restartWord);
  bridge.listen('wordPluginRunWordCommand', ([command]) => word.runWordMacro(command));
}
