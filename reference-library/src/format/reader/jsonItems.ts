import type { Pub } from '@reflorium/shared';
import type { Values } from '../../runtime/objects';
import {
  jsonAssignValuesToPub,
  jsonGetPubtypeAndKind,
  jsonIninitalizeValue,
  jsonMapToRefloriumFields,
  jsonSetValue,
} from './jsonFields';

/** What a field of a reference gets from a value of an item: that field, or several. */
export type JsonRule = (value: unknown) => Values;

const isEmpty = (value: unknown) => value === undefined || value === null || value === '';

/** The record in an item of another reference manager. The reader's name tells whose names its members have. */
export function readJsonItem(
  reader: { getName(): string },
  item: Values,
  type: string,
  rules: ReadonlyMap<string, JsonRule>,
): Pub {
  const record: Pub = jsonGetPubtypeAndKind.call(reader, type);
  const fields = jsonMapToRefloriumFields.call(reader, item, record.pubtype ?? '');
  for (const [path, values] of Object.entries(fields)) {
    const value = values.find((value) => !isEmpty(value));
    if (value === undefined) continue;
    const rule = rules.get(path);
    const holder = rule ? rule(value) : jsonIninitalizeValue(path);
    if (!rule) jsonSetValue(path.replace(/\..*$/, ''), holder, value);
    jsonAssignValuesToPub(holder, record);
  }
  return record;
}
