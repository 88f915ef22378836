import { checkValidityOfISSN, type Pub } from '@reflorium/shared';
import { getInputMapForPubType } from '../../library/fieldMaps';
import { getInputTypeForPub } from '../../library/foreignTypes';
import { extractISBNs } from '../../runtime/identifiers';
import { isObject, isPlainRecord, type Values } from '../../runtime/objects';

/** The reader that a routine serves: its name tells the format. */
interface Named {
  getName(): string;
}

const jsonFormats = ['mendeley', 'zotero'] as const;

const formatOf = (reader: Named) =>
  jsonFormats.find((format) => reader.getName().toLowerCase().includes(format));

/** The values of a JSON item by the field, or path in a field, that takes them. */
export function jsonMapToRefloriumFields(
  this: Named,
  item: Values,
  pubtype: string,
): Record<string, unknown[]> {
  const format = formatOf(this);
  const map = format && getInputMapForPubType(pubtype, format);
  const entries = Object.entries(item);
  const nested = entries.flatMap(([outer, value]) =>
    isObject(value) ? Object.entries(value).map(([inner, part]) => [`${outer}.${inner}`, part] as const) : [],
  );
  const fields = new Map<string, unknown[]>();
  for (const [key, value] of [...entries, ...nested]) {
    const field = map?.get(key.toLowerCase());
    if (field) fields.set(field, [...(fields.get(field) ?? []), value]);
  }
  return Object.fromEntries(fields);
}

/** An empty place for the value of a field, or of a member of one: "published.year". */
export function jsonIninitalizeValue(path: string): Values {
  const [name, member] = path.split('.') as [string, string?];
  return { [name]: member === undefined ? undefined : { [member]: undefined } };
}

export function jsonGetPubtypeAndKind(
  this: Named,
  foreignType: string,
): ReturnType<typeof getInputTypeForPub> {
  return getInputTypeForPub(foreignType.toUpperCase(), formatOf(this));
}

export function jsonCheckISSN(text: string): Pick<Pub, 'issn' | 'issn_alt'> {
  const [issn, issn_alt] = text.split(/[,;]/).map((part) => checkValidityOfISSN(part.trim()));
  if (!issn) return {};
  return { issn, ...(issn_alt && { issn_alt }) };
}

export function jsonCheckISBN(text: string): Pick<Pub, 'isbn' | 'isbn_alt'> {
  const [isbn, isbn_alt] = extractISBNs(text, { convert: true, unique: true });
  return { ...(isbn && { isbn }), ...(isbn_alt && { isbn_alt }) };
}

/** Puts a value into the place that `jsonIninitalizeValue` made for it. */
export function jsonSetValue(key: string, holder: Values, value: unknown): void {
  const held = holder[key];
  if (held === undefined || held === null || held === '') holder[key] = value;
  else if (isPlainRecord(held)) {
    const members = Object.keys(held);
    if (members.length === 1 && typeof value !== 'object') held[members[0]!] = String(value);
    else delete holder[key];
  }
}

/** Takes the values that say something over into a record; the members of two records are joined. */
export function jsonAssignValuesToPub(values: Values, record: Pub): void {
  const fields = record as Values;
  for (const [key, value] of Object.entries(values)) {
    const isEmpty = Array.isArray(value) ? value.length === 0 : (value ?? '') === '';
    if (isEmpty) continue;
    const held = fields[key];
    if (isPlainRecord(value) && isPlainRecord(held)) Object.assign(held, value);
    else fields[key] = value;
  }
}
