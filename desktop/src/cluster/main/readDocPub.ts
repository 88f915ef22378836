import { type DocPub, fieldNames, isNumber, isObject, isString } from '@reflorium/shared';

type ReadValue = (value: unknown) => unknown;

const readText = (value: unknown): string | undefined =>
  isNumber(value) ? String(value) : isString(value) ? value : undefined;

const readAll = (record: object, readerOf: (name: string) => ReadValue | undefined): object =>
  Object.fromEntries(
    Object.entries(record).flatMap(([name, value]) => {
      const read = readerOf(name);
      const known = read ? read(value) : value;
      return known === undefined ? [] : [[name, known]];
    }),
  );

/** A date, or one of the names in a list. */
const readTexts = (value: unknown) => (isObject(value) ? readAll(value, () => readText) : undefined);

const listOf = (read: ReadValue) => (value: unknown) =>
  Array.isArray(value) ? value.flatMap((one) => read(one) ?? []) : undefined;

const kinds: readonly [read: ReadValue, fields: readonly string[]][] = [
  [readText, [...fieldNames.general, ...fieldNames.identifier, '_id', 'source_id', 'owner']],
  [readTexts, fieldNames.date],
  [listOf(readTexts), fieldNames.author],
  [listOf(readText), ['url', 'id_list', 'ignore_duplicates', 'crawl_urls', 'webimport_sha1s']],
];
const readers = new Map(kinds.flatMap(([read, fields]) => fields.map((name) => [name, read])));

/**
 * A reference as a document keeps it. Anyone may have written the document, so a value of the wrong kind must reach
 * neither the library nor the formatting of all other citations: numbers become texts, what else is wrong is left out.
 */
export const readDocPub = (record: object): DocPub => readAll(record, (name) => readers.get(name));
