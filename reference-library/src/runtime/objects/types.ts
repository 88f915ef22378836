export type Values = Record<string, unknown>;
// biome-ignore lint/suspicious/noExplicitAny: callers pass functions of every shape.
export type AnyFunction = (...args: any[]) => unknown;

export const isArray = (value: unknown): value is unknown[] => Array.isArray(value);
export const isString = (value: unknown): value is string => typeof value === 'string';
export const isFunction = (value: unknown): value is AnyFunction => typeof value === 'function';

export const isDate = (value: unknown): value is Date =>
  Object.prototype.toString.call(value) === '[object Date]';
const isRegExp = (value: unknown) => Object.prototype.toString.call(value) === '[object RegExp]';

/** A record or an instance of a class. */
export const isObject = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && !isArray(value) && !isDate(value) && !isRegExp(value);

/** A record made as such, also in another frame: its prototype, if any, is nobody's child. */
export function isPlainRecord(value: unknown): value is Values {
  if (!isObject(value)) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

/** A number, or a text that reads as one. */
export function isNumeric(value: unknown): boolean {
  if (isString(value)) return value.trim() !== '' && Number.isFinite(Number(value));
  return typeof value === 'number' && !Number.isNaN(value);
}

export const isBetaUser = (value: unknown): boolean => value === true || value === 1 || value === '1';
