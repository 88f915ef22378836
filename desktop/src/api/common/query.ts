/** What the keys of a query may hold. A list is written as its key once for each element. */
export type QueryValue = string | number | boolean | null | undefined;
export type Query = Readonly<Record<string, QueryValue | readonly QueryValue[]>>;

/** A text as a part of an address. Half a character, as a text that was cut may end with, can't be encoded. */
export const encodeText = (text: string): string =>
  encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd'));

const toText = (value: QueryValue) =>
  typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value) ? String(value) : '';

/** A blank becomes "%20", which every server reads as one. */
export const encodeQuery = (pairs: Iterable<readonly [key: string, value: QueryValue]>) =>
  Array.from(pairs, ([key, value]) => `${encodeText(key)}=${encodeText(toText(value))}`).join('&');

export function getUrlWithQuery(path: string, query?: Query): string {
  if (!query) return path;
  const pairs = Object.entries(query).flatMap(([key, value]) =>
    [value].flat().map((one): [string, QueryValue] => [key, one as QueryValue]),
  );
  return `${path}?${encodeQuery(pairs)}`;
}
