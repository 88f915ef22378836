import { md5 } from '@noble/hashes/legacy.js';

/**
 * The text that a value is hashed as. The service computes the same, so every character counts. Lists are sorted by
 * their elements' texts: two clients may keep the labels of one reference in different orders.
 */
export function canonicalText(value: unknown): string {
  if (value === null) return '<:null>';
  if (Array.isArray(value)) return `[${value.map(canonicalText).sort().join(',')}]`;
  switch (typeof value) {
    case 'string':
      return `<:s>:${value}`;
    case 'number':
      return `<:n>:${value}`;
    case 'boolean':
      return `<:b>:${value}`;
    case 'object': {
      const record = value as Record<string, unknown>;
      const members = Object.keys(record).sort();
      return `{${members.map((name) => `${name}:${canonicalText(record[name])}`).join(',')}}`;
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
