import { shell } from 'electron';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';

export const isWebAddress = (address: string) => /^https?:/.test(address);

/** Opens a web address in the system browser, without waiting for it. Other addresses could start programs. */
export function openExternalLink(address: string): void {
  if (!isWebAddress(address)) throw new Error('Invalid URL passed to openExternalLink');
  shell.openExternal(address).catch(logToBugsnag);
}
