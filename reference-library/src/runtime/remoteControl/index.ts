import { host } from '../../host';
import { Class } from '../classSystem';
import type { PortMessage } from '../messenger';
import * as attachTabs from './attachTabs';
import * as imports from './imports';
import {
  checkIfLatestVersion,
  checkIfRedownloadRefreshNeeded,
  downloadMessages,
  getMD5SumLocal,
  getMD5SumLocalGDrive,
  triggerDownloadToDisk,
} from './localCopies';
import { createOrNavigateTab, createTabWrapper, openTab } from './tabs';
import * as viewers from './viewers';
import {
  _onWebAppMessage,
  doWhenWebAppIsOpen,
  doWithOpenWebApps,
  getWebAppTabCount,
  isWebAppTab,
  looksLikeAWebApp,
  openWebAppAndCallback,
  openWebappTab,
  triggerIntercom,
  triggerViewPubs,
  type WebAppOpening,
} from './webApp';

/**
 * The commands that the extension's background page runs for the product's other windows: showing attached files,
 * finding files on the web, and what the web app is to show. Each takes its parameters and the message that asked.
 */
export const _RemoteControl = Class.extend({
  debug: false,
  downloadMessages,
  // What waits for a web app that is loading.
  ...({} as WebAppOpening),

  initialize(): void {
    host.library?.Msg?.on('message', this.onMessage, this);
  },

  onMessage(event: { msg: PortMessage }): void {
    this._onWebAppMessage(event);
  },

  ...attachTabs,
  ...imports,
  ...viewers,
  checkIfLatestVersion,
  checkIfRedownloadRefreshNeeded,
  getMD5SumLocal,
  getMD5SumLocalGDrive,
  triggerDownloadToDisk,
  createOrNavigateTab,
  createTabWrapper,
  openTab,
  _onWebAppMessage,
  doWhenWebAppIsOpen,
  doWithOpenWebApps,
  getWebAppTabCount,
  isWebAppTab,
  looksLikeAWebApp,
  openWebAppAndCallback,
  openWebappTab,
  triggerIntercom,
  triggerViewPubs,
});
