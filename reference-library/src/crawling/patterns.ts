import { getRegex } from '../runtime/text';

/** A pattern of the site tables, or a list of them. */
export type PatternTexts = string | readonly string[];

/** The patterns as a list; a list stays the one it is. */
export const toPatternList = (patterns: PatternTexts | null | undefined): readonly string[] =>
  typeof patterns === 'string' ? (patterns ? [patterns] : []) : (patterns ?? []);

/** No site has longer addresses. What is longer was made to keep patterns busy. */
const longestAddress = 4000;

/** Lists as one pattern each. Hundreds of lists are asked about every address, one by one that takes ten times as long. */
const joined = new WeakMap<readonly string[], RegExp>();

/** Whether one of the patterns is found anywhere in an address. */
export function fitsAny(patterns: readonly string[], address: string): boolean {
  if (patterns.length === 0) return false;
  let pattern = joined.get(patterns);
  if (!pattern) {
    pattern = new RegExp(patterns.map((text) => `(?:${getRegex(text).source})`).join('|'));
    joined.set(patterns, pattern);
  }
  return pattern.test(address.slice(0, longestAddress));
}
