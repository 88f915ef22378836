export const isUndefined = (value: unknown): value is undefined => value === undefined;

/** A record or an instance, but no list. */
export const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const isString = (value: unknown): value is string => typeof value === 'string';

export const isNumber = (value: unknown): value is number => typeof value === 'number';

export const isStringOrUndefined = (value: unknown): value is string | undefined =>
  isString(value) || isUndefined(value);
