import { host } from '../host';
import addresses from './data/publicServices.json';

/** A public service that the library calls, links to or knows the pages of. A new one is a row of the data file. */
export type PublicService = keyof typeof addresses;

/** The address of a public service with a path behind it. A host may name another address, as tests do. */
export const serviceUrl = (service: PublicService, path = ''): string =>
  (host.publicServices?.[service] ?? addresses[service]) + path;

const hostOf = (address: string) =>
  URL.canParse(address) ? new URL(address).host.replace(/^www\./, '') : '';

/** Whether an address belongs to a service: to its host, or one below that. */
export function isAtService(service: PublicService, address: string): boolean {
  const [name, own] = [hostOf(address), hostOf(serviceUrl(service))];
  return name === own || name.endsWith(`.${own}`);
}
