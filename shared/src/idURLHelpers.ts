/** What an item of the library is, by the letter that stands before its id in addresses. */
export const typeMap = {
  l: 'label',
  f: 'folder',
  u: 'user',
  t: 'library',
  p: 'pub',
  s: 'list',
} as const;

export type ItemType = (typeof typeMap)[keyof typeof typeMap];

/** An id in 22 characters that need no escaping in an address. */
export function uuidToBase64(uuid: string): string {
  const bytes = uuid.replace(/[-\r\n]/g, '').match(/[\da-f]{2}/gi) ?? [];
  return btoa(String.fromCharCode(...bytes.map((byte) => Number.parseInt(byte, 16))))
    .replaceAll('/', '_')
    .replaceAll('+', '~')
    .replace(/=+$/, '');
}

export function base64ToUuid(text: string): string {
  const binary = atob(text.replaceAll('_', '/').replaceAll('~', '+'));
  const digits = Array.from(binary, (byte) => byte.charCodeAt(0).toString(16).padStart(2, '0')).join('');
  return digits.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})/, '$1-$2-$3-$4-$5');
}

/** A name as readable part of an address. */
export function cleanNameForURL(name: string): string {
  let word = name.replace(/[ `~!#$%^&*()_|+\-=?;:'",.<>{}[\]\\/@]/g, '-');
  try {
    word = encodeURIComponent(word);
  } catch {
    // Half a character, as a cut text may end with, has no code. The browser will write something in its place.
  }
  return word.replace(/-{2,}/g, '-').replace(/-$/, '');
}

/** What an item is called in addresses: its name for people, then its type and id. Lists have no name there. */
export function getNameForURL(name: string, id: string, type: ItemType | (string & {})): string {
  const letter = Object.entries(typeMap).find(([, known]) => known === type)?.[0];
  if (!letter) return '';
  return letter === 's' ? `s${uuidToBase64(id)}` : `${cleanNameForURL(name)}-${letter}${uuidToBase64(id)}`;
}

export interface SharedItemUrlConfig {
  /** A development build: the service itself shows the item. */
  isDev: boolean;
  apiUrl: string;
  contentUrl: string;
}

/** Makes the function that gives the address at which others see a shared item. */
export const createSharedItemUrl =
  ({ isDev, apiUrl, contentUrl }: SharedItemUrlConfig) =>
  (id: string, type: ItemType, name = ''): string => {
    const path = getNameForURL(name, id, type);
    return isDev ? `${apiUrl}/api/public/webview/render/${path}` : `${contentUrl}/shared/${path}`;
  };
