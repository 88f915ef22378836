import { isString } from '@reflorium/shared';

/** A sign by its number, as one of the programs writes it into texts: \uc0\u8211{} */
const rtfEscape = /(?:\\u|U\+)c\d+(?:\\u|U\+)(\d+)\{[^{}"]*\}/g;

const entities: readonly (readonly [entity: string, sign: string])[] = [
  ['&apos;', "'"],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&amp;', '&'],
];

const decodeEntities = (text: string, quotationMark: string): string =>
  entities.reduce(
    (decoded, [entity, sign]) => decoded.replaceAll(entity, sign),
    text.replaceAll('&quot;', quotationMark),
  );

/** Writes signs that are given by their numbers as JSON does. */
export const convertRtfUnicodeEscapes = (text: string): string =>
  text.replace(rtfEscape, (_escape, number: string) =>
    Number(number) === 0 ? `&#${number};` : `\\u${Number(number).toString(16).padStart(4, '0')}`,
  );

/** A pair, what JSON knows, and any other backslash. In front of a word with a brace stands a command of LaTeX. */
const backslashes = /\\\\|\\u[\da-f]{4}|\\(?:["/]|[bfnrt](?!\w*\{))|\\/gi;

/** Makes JSON of a field's text that Word or the other program has spoilt. */
export function unescapeCslFieldText(text: string): string {
  const decoded = decodeEntities(text.replaceAll('\n', '\\r'), '\\"');
  return convertRtfUnicodeEscapes(decoded).replace(backslashes, (found) => (found === '\\' ? '\\\\' : found));
}

/** Works that came from LaTeX keep its backslash before these signs. */
const latexSign = /\\([&%#])/g;

function decodeValue(value: unknown): unknown {
  if (!isString(value)) return value;
  const decoded = decodeEntities(value, '"').replace(latexSign, '$1');
  return decoded.replace(rtfEscape, (written, number: string) => {
    const code = Number(number);
    return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : written;
  });
}

/** The citation that a field holds as JSON. Fails when there is none. */
export function readCslFieldText(text: string): unknown {
  const json = text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1);
  const read = (source: string): unknown => JSON.parse(source, (_name, value) => decodeValue(value));
  try {
    return read(json);
  } catch {
    return read(unescapeCslFieldText(json));
  }
}
