/** A suffix that begins with one of these follows its citation without a blank. */
export const POSTFIX_NO_SPACE_CHARS = ',.;:!?';

export const formatSuffix = (suffix = ''): string =>
  suffix && !POSTFIX_NO_SPACE_CHARS.includes(suffix.charAt(0)) ? ` ${suffix}` : suffix;
