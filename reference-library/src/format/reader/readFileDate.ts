import { type PubDate, readTypedDate } from '@reflorium/shared';
import { parseDate, parseLiteral } from '../../library/dates';

/**
 * Reads a date of a file. Several years are printed as such, and in a language that the parser doesn't know a date means
 * what it would if somebody typed it.
 */
export function readFileDate(text: string): PubDate {
  // "1998-99" is no month.
  const [, first = '', last = ''] = /^\d\d(\d\d)[-/](\d\d)$/.exec(text) ?? [];
  if (Number(last) > 12 && last > first) return parseLiteral(text);
  const date = parseDate(text.replace(/^(\d{4})-(\d{4})$/, '$1–$2'));
  return (date.literal && readTypedDate(text, 'mdy')) || date;
}
