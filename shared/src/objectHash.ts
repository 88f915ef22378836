import { md5 } from '@noble/hashes/legacy.js';

/** Ascending order of UTF-16 code units, which no locale changes. */
export const byCodeUnit = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

/**
 * The text that a value is hashed as. The service computes the same, so every character counts. Lists are sorted by
 * their elements' texts: two clients may keep the labels of one reference in different orders.
 */
export function canonicalText(value: unknown): string {
  if (value === null) return '<:null>';
  if (Array.isArray(value)) return `[${value.map(canonicalText).sort(byCodeUnit).join(',')}]`;
  switch (typeof value) {
    case 'string':
      return `<:s>:${value}`;
    case 'number':
      return `<:n>:${value}`;
    case 'boolean':
      return `<:b>:${value}`;
    case 'object': {
      const members = Object.entries(value as object).sort(([a], [b]) => byCodeUnit(a, b));
      return `{${members.map(([key, member]) => `${key}:${canonicalText(member)}`).join(',')}}`;
    }
    default:
      return '<:undf>';
  }
}

/** The MD5 digest of a value's canonical text, in Base64. Takes the values that JSON can hold. */
export function objectHash(value: unknown): string {
  const digest = md5(new TextEncoder().encode(canonicalText(value)));
  return btoa(String.fromCharCode(...digest));
}
