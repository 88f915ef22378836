/** The source of a pattern that finds the text itself, full stops and braces included. */
export const escapeLiteral = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** The same, but a full stop in the text stands for any character. */
export const escapeRegex = (text: string): string => text.replace(/[\\^|$?+()[\]{}*]/g, '\\$&');

/**
 * Whether the patterns, which need the flag g, match one after the other with anything between them. Each takes the
 * first place it can, so no stretch is tried twice, as ".*" would.
 */
export function matchInOrder(text: string, patterns: readonly RegExp[]): boolean {
  let from = 0;
  return patterns.every((pattern) => {
    pattern.lastIndex = from;
    const found = pattern.test(text);
    from = pattern.lastIndex;
    return found;
  });
}
