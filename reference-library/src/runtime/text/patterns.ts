/** Escapes a text for use in a pattern. The full stop stays, so it matches any character; so do braces. */
export const escapeRegex = (text: string): string => text?.replace(/[\\^|$?+()[\]*]/g, '\\$&');

/**
 * The pattern that a text of the site tables stands for: its source, with or without exclamation marks around it. A
 * text that is no pattern finds nothing.
 */
export function getRegex(text: string): RegExp {
  try {
    return new RegExp(text.replace(/^!/, '').replace(/!$/, ''));
  } catch {
    return /(?!)/;
  }
}
