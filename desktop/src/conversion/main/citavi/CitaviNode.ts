import { isObject, isString } from '@reflorium/shared';
import { listOf, recordOf, textOf } from '../../../wordWire/common/wordRequest';
import { TEXT_KEY, type XmlValue } from '../../../wordWire/common/xmlValues';

/** A part of what Citavi keeps in a field. It writes JSON or XML, by its version, with the same names in both. */
export interface CitaviNode {
  /** The text or number of a member, or "". */
  text(name: string): string;
  isSet(name: string): boolean;
  member(name: string): CitaviNode | undefined;
  /** The members of a list; in XML each is an element named `itemName`. */
  list(name: string, itemName: string): CitaviNode[];
  /** What tells one part from all others. A part may lie within itself. */
  readonly identity: unknown;
}

type JsonRecord = Readonly<Record<string, unknown>>;

/** Objects by the numbers under which others point to them, wherever they stand. */
function collectIds(root: unknown): ReadonlyMap<string, JsonRecord> {
  const byId = new Map<string, JsonRecord>();
  const open: unknown[] = [root];
  while (open.length > 0) {
    const value = open.pop();
    if (isObject(value) && isString(value.$id) && !byId.has(value.$id)) byId.set(value.$id, value);
    if (isObject(value) || Array.isArray(value)) open.push(...Object.values(value).reverse());
  }
  return byId;
}

export function readJsonNode(root: unknown): CitaviNode | undefined {
  const byId = collectIds(root);
  const resolve = (value: unknown) =>
    isObject(value) && isString(value.$ref) ? byId.get(value.$ref) : value;
  const makeNode = (value: unknown): CitaviNode | undefined => {
    const record = resolve(value);
    if (!isObject(record)) return undefined;
    return {
      text(name) {
        const member = record[name];
        return isString(member) || typeof member === 'number' ? String(member) : '';
      },
      isSet: (name) => record[name] === true,
      member: (name) => makeNode(record[name]),
      list(name) {
        const items = record[name];
        return Array.isArray(items) ? items.flatMap((item) => makeNode(item) ?? []) : [];
      },
      identity: record,
    };
  };
  return makeNode(root);
}

/** The text of an element. Markup in it is text too. */
function markupOf(value: XmlValue | undefined): string {
  const text = textOf(value);
  if (text !== undefined) return text;
  return Object.entries(recordOf(value))
    .filter(([name]) => name !== TEXT_KEY && !name.startsWith('@'))
    .flatMap(([name, content]) => listOf(content).map((one) => `<${name}>${markupOf(one)}</${name}>`))
    .join('');
}

export const readXmlNode = (element: XmlValue): CitaviNode => ({
  text: (name) => markupOf(listOf(recordOf(element)[name])[0]),
  isSet: (name) => textOf(recordOf(element)[name])?.trim() === 'true',
  member(name) {
    const [first] = listOf(recordOf(element)[name]);
    return first === undefined ? undefined : readXmlNode(first);
  },
  list: (name, itemName) =>
    listOf(recordOf(element)[name]).flatMap((list) => listOf(recordOf(list)[itemName]).map(readXmlNode)),
  identity: element,
});
