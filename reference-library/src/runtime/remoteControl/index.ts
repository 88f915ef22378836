import { host } from '../../host';
import { Class } from '../classSystem';
import type { PortMessage } from '../messenger';
import * as attachTabs from './attachTabs';
import * as imports from './imports';
import { downloadMessages, localCopySteps } from './localCopies';
import { tabSteps } from './tabs';
import * as viewers from './viewers';
import { type WebAppOpening, webAppCommands } from './webApp';

/**
 * The commands that the extension's background page runs for the product's other windows: showing attached files,
 * finding files on the web, and what the web app is to show. Each takes its parameters and the message that asked. Any
 * member can be called by a message.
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
  ...localCopySteps,
  ...tabSteps,
  ...viewers,
  ...webAppCommands,
});
