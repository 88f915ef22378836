/** Whether a value looks like an address: by its beginning or by a common domain in it. */
export const isUrlLike = (value: unknown): boolean =>
  typeof value === 'string' && /^(?:www|http|ftp|file|evernote)|\.(?:com|org|net|gov|edu|uk|de)/i.test(value);

/** A library proxy that the user has set up. */
export interface ProxyEntry {
  name: string;
  url: string;
  active: boolean;
}

/** Reads a stored proxy list: entries joined by "^", each a name, an address and "1" or "0" joined by "|". */
export function decodeProxyString(text: unknown): ProxyEntry[] {
  if (typeof text !== 'string') return [];
  return text.split('^').flatMap((entry) => {
    const [name, url, active, ...more] = entry.split('|');
    return active === undefined || more.length > 0
      ? []
      : [{ name: name!, url: url!, active: active === '1' }];
  });
}

export const encodeProxyString = (entries: readonly ProxyEntry[]): string =>
  entries.map(({ name, url, active }) => `${name}|${url}|${active ? 1 : 0}`).join('^');
