import type { ExtensionPort } from '../../browser';
import { host } from '../../host';
import { Class, Events } from '../classSystem';
import { getWindowId } from '../globals';
import { clone, isFunction, isObject } from '../objects';
import * as uuid from '../uuid';
import { asList, type OutgoingMessage, type PortMessage, summarize } from './message';
import {
  connectPort,
  handleReceipts,
  isInExtension,
  listen,
  old_reconnect,
  postToPorts,
  reconnect,
} from './ports';
import { onPostMessage, sendPostMessage } from './posting';
import { clearLoadingMessage, expectReply, takeReply } from './replies';
import type { MessengerState, MessengerValues } from './state';

export type { PortMessage } from './message';

/** What a message may call: a member of the record or of its class, but nothing that every object has. */
function findFunction(functions: object, name: string) {
  const found: unknown = (functions as Record<string, unknown>)[name];
  return isFunction(found) && !(name in Object.prototype) ? found : undefined;
}

/**
 * Carries messages between the parts of the browser extension over ports, and between its script in the web app's page
 * and that page by window messages. A window opens the roads that it needs; the desktop opens none.
 */
export const _Messenger = Class.extend({
  includes: [Events],
  debug: false,
  passSelfMessages: false,
  logMessages: false,
  disabled: false,

  // Made by `initialize`; here they have their types.
  ...({} as MessengerValues),

  initialize(): void {
    const values: MessengerValues = {
      ports: new Map(),
      portsTimesReconnected: new Map(),
      persistentPorts: new Set(),
      callbacks: new Map(),
      timeouts: new Map(),
      receiptExpected: new Map(),
      receiptTimeout: new Map(),
      listening: false,
      listenForCallbacks: true,
      destroyed: false,
      loadingNotice: {},
    };
    Object.assign(this, values);
  },

  getId: getWindowId,

  sendMessage(this: MessengerState, message: OutgoingMessage): void {
    if (this.destroyed || this.disabled) return;
    this.guid ??= uuid.generate();
    message.source ??= this.getId();
    message.isFromReflorium = true;
    message.source_guid = this.guid;
    expectReply(this, message);
    if (isInExtension()) postToPorts(this, message);
    else {
      message.fromOutsideExtension = true;
      sendPostMessage.call(this, message);
    }
  },

  /** Answers a message. */
  callback(this: MessengerState, { callbackId }: PortMessage, results?: unknown): void {
    this.sendMessage({ isCallbackResponse: true, callbackId, callbackArgs: asList(results) });
  },

  /** Makes the functions of a record callable by messages. They get their arguments, and the message last. */
  handleAppFunctionMessages(this: MessengerState, functions: object): void {
    this.on('message', ({ msg }: { msg: PortMessage }) => {
      if (!msg.fn) return;
      const action = findFunction(functions, msg.fn);
      if (!action) {
        this.c.log('No app function', msg.fn);
        return;
      }
      const args = clone(asList(msg.args));
      delete msg.args;
      action.apply(functions, [...args, msg]);
    });
  },

  connectPort,
  listen,
  reconnect,
  old_reconnect,
  sendPostMessage,
  clearLoadingMessage,

  listenPost(): void {
    this.stopListenPost();
    this.postListener = this.onPostMessage.bind(this);
    (host.globalScope as Window).addEventListener('message', this.postListener);
  },

  stopListenPost(): void {
    if (this.postListener) (host.globalScope as Window).removeEventListener('message', this.postListener);
    this.postListener = undefined;
  },

  /** Takes the messages that come without a port. */
  listenForSingleMessages(this: MessengerState): void {
    host.globalScope.chrome?.runtime?.onMessage?.addListener((message, sender) => {
      if (!this.destroyed) this._onMessage({ ...message, tab: sender.tab });
    });
  },

  onMessage(this: MessengerState, message: PortMessage, port: ExtensionPort): void {
    if (this.destroyed) return;
    handleReceipts(this, message, port);
    if (port.sender?.tab) message.tab = port.sender.tab;
    this._onMessage(message);
  },

  onPostMessage,

  _onMessage(this: MessengerState, message: unknown): void {
    if (!isObject(message)) {
      console.log('Extension message is not an object');
      return;
    }
    const msg: PortMessage = message;
    if (msg.targetId && msg.targetId !== this.getId()) return;
    if (msg.fromOutsideExtension && !msg.tab && !this.passSelfMessages) return;
    if (this.logMessages) console.log('<\tmsg', summarize(msg), 'from', msg.source);
    if (msg.isCallbackResponse) {
      if (this.listenForCallbacks) takeReply(this, msg);
    } else this.fire('message', { msg });
  },

  disableAllMessaging(): void {
    this.disabled = true;
  },

  destroy(this: MessengerState): void {
    this.destroyed = true;
  },
});

export type Messenger = InstanceType<typeof _Messenger>;
