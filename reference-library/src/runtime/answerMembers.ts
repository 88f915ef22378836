import { isObject, type Values } from './objects';

// An answer of a service may hold anything, whatever its description says.

/** A member of an answer's record. */
export const memberOf = (value: unknown, name: string): unknown =>
  isObject(value) && Object.hasOwn(value, name) ? value[name] : undefined;

/** What a member says, where it is a text or a number. */
export const say = (value: unknown): string =>
  typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : '';

/** A member that may be a list, a single entry or something else, as the records in it. */
export const recordsIn = (value: unknown): Values[] =>
  [value].flat().filter((entry): entry is Values => typeof entry === 'object' && entry !== null);

/** The first of them, or an empty one. */
export const firstIn = (value: unknown): Values => recordsIn(value)[0] ?? {};

/** The same member as texts. */
export const textsIn = (value: unknown): string[] =>
  [value].flat().filter((entry): entry is string => typeof entry === 'string');
