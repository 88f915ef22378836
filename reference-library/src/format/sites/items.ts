import type { AuthorName } from '@reflorium/shared';
import { isPlainRecord, type Values } from '../../runtime/objects';
import { recordsIn } from '../reader/jsonItems';
import { readPageName } from '../reader/pageNames';

/** What an answer's member says, where it is a text or a number. */
export const say = (value: unknown): string =>
  typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : '';

/** The first record of a member that is a list, one record or something else. */
export const firstIn = (value: unknown): Values => recordsIn(value)[0] ?? {};

export const memberOf = (value: unknown, name: string): unknown =>
  isPlainRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;

/** The names in the records of a list, given names first. */
export const namesIn = (list: unknown, member = 'name'): AuthorName[] =>
  recordsIn(list)
    .map((entry) => say(entry[member]))
    .filter(Boolean)
    .map(readPageName);
