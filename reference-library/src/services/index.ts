import { host } from '../host';
import addresses from './data/publicServices.json';

/** A public service that the library calls or links to. A new one is a row of the data file. */
export type PublicService = keyof typeof addresses;

/** The address of a public service with a path behind it. A host may name another address, as tests do. */
export const serviceUrl = (service: PublicService, path = ''): string =>
  (host.publicServices?.[service] ?? addresses[service]) + path;
