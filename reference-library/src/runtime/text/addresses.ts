import { ellipsis } from './shortening';

export const emptyImageUrl = 'data:image/gif;base64,R0lGODlhAQABAAD/ACwAAAAAAQABAAACADs=';

/** The file name that an address ends with. */
export function getFilenameFromUrl(address: string, fallback?: unknown): string | null {
  const parts = address.split('/');
  const last = parts.length > 1 ? parts.at(-1)! : '';
  if (last.includes('.') && !/[&?"']/.test(last)) return last;
  return fallback ? last : null;
}

/** The host of an address as readers may see it: without "www.", and of a long one the end. */
export function getDomainSuffix(address: string | null | undefined): string {
  if (!address) return '';
  const host = address
    .replace(/^(?:https?|ftp):\/\//, '')
    .replace(/^www\./, '')
    .split('/', 1)[0]!;
  return ellipsis(host, -20, true).replace('...', '').replace('&hellip;', '');
}

/** The address, taken from the base where it is relative. */
export function ensureAbsoluteUrl(base: string, address: string): string {
  if (!address || /^(?:http|www|ftp)/i.test(address) || !URL.canParse(address, base)) return address;
  return new URL(address, base).href;
}

/** The record as a query, its keys and values as they are. */
export const getParamString = (values: object): string =>
  `?${Object.entries(values)
    .map(([key, value]) => `${key}=${value}`)
    .join('&')}`;
