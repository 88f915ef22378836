/** Escapes a text for use in a pattern. The full stop stays, so it matches any character; so do braces. */
export const escapeRegex = (text: string): string => text?.replace(/[\\^|$?+()[\]*]/g, '\\$&');

const made = new Map<string, RegExp>();

function makeRegex(text: string): RegExp {
  try {
    return new RegExp(text.replace(/^!/, '').replace(/!$/, ''));
  } catch {
    return /(?!)/;
  }
}

/**
 * The pattern that a text of the site tables stands for: its source, with or without exclamation marks around it. A
 * text that is no pattern finds nothing. Each is made once.
 */
export function getRegex(text: string): RegExp {
  const known = made.get(text);
  if (known) return known;
  const pattern = makeRegex(text);
  made.set(text, pattern);
  return pattern;
}
