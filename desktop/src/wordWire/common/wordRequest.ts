import { isString } from '@reflorium/shared';
import type { XmlRecord, XmlValue } from './xmlValues';
import { TEXT_KEY } from './xmlValues';

/** A citation field as Word's template describes it. */
export interface ClusterRecord {
  clusterId: string;
  /** The field's start and end, joined by a comma. */
  fieldPosition: string;
  /** The id that a citation gets which is being inserted. */
  futureClusterId: string;
  /** What the field's own citations look like, or which other program made it. */
  metadata: XmlRecord;
  note_index: string;
  text: string;
  /** The field's data, where it comes along. */
  json: string;
}

/** The value of an element: its text, also where it has attributes. Undefined when it isn't there or holds others. */
export function textOf(value: XmlValue | undefined): string | undefined {
  if (isString(value)) return value;
  const text = value && !Array.isArray(value) ? value[TEXT_KEY] : undefined;
  return isString(text) ? text : undefined;
}

const noMembers: XmlRecord = Object.freeze(Object.create(null));

/** The element's children. */
export const recordOf = (value: XmlValue | undefined): XmlRecord =>
  value && !isString(value) && !Array.isArray(value) ? value : noMembers;

/** An element that may repeat. */
export const listOf = (value: XmlValue | undefined): readonly XmlValue[] =>
  value === undefined || value === '' ? [] : Array.isArray(value) ? value : [value];

export function readClusterRecord(value: XmlValue | undefined): ClusterRecord {
  const record = recordOf(value);
  const text = (name: string, fallback = '') => textOf(record[name]) || fallback;
  return {
    clusterId: text('clusterId', 'new-cluster'),
    fieldPosition: text('fieldPosition', '0,0'),
    futureClusterId: text('futureClusterId'),
    metadata: recordOf(record.metadata),
    note_index: text('note_index', '0'),
    text: text('text'),
    json: text('json'),
  };
}
