import { host } from '../../host';
import type { PortMessage } from './message';
import type { MessengerState } from './state';

const developmentPage = 'http://127.0.0.1:8080/app';

/** The web app's page: the one place outside the extension that messages go to and come from. */
function webAppPage(): string | undefined {
  const { production, staging } = host.servers?.web ?? {};
  const address = host.globalScope.location?.href ?? '';
  if (staging && address.includes(new URL(staging).host)) return `${staging}/app`;
  if (address.includes('127.0.0.1:8080')) return developmentPage;
  return production && `${production}/app`;
}

const scope = () =>
  host.globalScope as typeof host.globalScope & { postMessage?(message: object, target?: string): void };

/** Posts a message to the page's own window, where the extension's script listens, or to a worker's parent. */
export function sendPostMessage(this: MessengerState, message: PortMessage): void {
  message.source ??= this.getId();
  message.isFromReflorium = true;
  const { postMessage, document, isWorker } = scope();
  if (!postMessage) return;
  if (isWorker || !document) {
    postMessage.call(host.globalScope, message);
    return;
  }
  const page = webAppPage();
  if (page) postMessage.call(host.globalScope, message, page);
}

/** Messages from other windows, frames and sites are none of ours. */
function isOwn({ source, origin }: MessageEvent): boolean {
  const { document, isWorker } = scope();
  if (isWorker || !document) return true;
  const page = webAppPage();
  return source === (host.globalScope as unknown) && page !== undefined && origin === new URL(page).origin;
}

export function onPostMessage(this: MessengerState, event: MessageEvent): void {
  if (!this.destroyed && isOwn(event)) this._onMessage(event.data);
}
