import { fieldNames, type Pub } from '@reflorium/shared';
import { isPlainRecord, isString } from '../../runtime/objects';
import { getFieldType } from '../fields';
import { repairText } from './repairText';

/** A record as readers and other clients hand it in: any member, also outside the field table. */
export type LooseRecord = Record<string, unknown>;

export const loose = (pub: Pub) => pub as LooseRecord;

/** Fields that hold text, and members that are folded into them. Some formats give them numbers. */
const textMembers: ReadonlySet<string> = new Set([
  ...fieldNames.general.filter((name) => name !== 'url'),
  ...fieldNames.identifier.filter((name) => !/^is[sb]n/.test(name)),
  'startpage',
  'endpage',
]);

function repairMembers(record: LooseRecord): void {
  for (const key of Object.keys(record)) {
    const value = record[key];
    if (isString(value)) record[key] = repairText(value);
  }
}

/** Drops members without a value, makes numbers in text fields texts and repairs the letters of all texts. */
export function repairValues(pub: Pub): void {
  const record = loose(pub);
  for (const key of Object.keys(record)) {
    const value = record[key];
    if (value === undefined || value === null) delete record[key];
    else if (typeof value === 'number' && textMembers.has(key)) record[key] = String(value);
  }
  convertHtmlEntitiesToUnicode(pub);
}

/** Turns character references into characters, also in the records of lists such as the names. */
export function convertHtmlEntitiesToUnicode(pub: Pub): void {
  const record = loose(pub);
  repairMembers(record);
  for (const list of Object.values(record)) {
    if (Array.isArray(list)) list.filter(isPlainRecord).forEach(repairMembers);
  }
}

/** Takes the fields without a value off the record. Empty lists stay, but for names and dates. */
export function clearEmptyValues(pub: Pub): void {
  const record = loose(pub);
  for (const name of Object.keys(record)) {
    const group = getFieldType(name);
    const value = record[name];
    const isEmptyList =
      Array.isArray(value) && value.length === 0 && (group === 'author' || group === 'date');
    if (group && ((value ?? '') === '' || isEmptyList)) delete record[name];
  }
}
