import { type PubDate, readTypedDate } from '@reflorium/shared';
import { parseDate } from '../../library/dates';

/**
 * Reads a date of a file. Several years are printed as such. With points between the numbers, and in a language that the
 * parser doesn't know, a date means what it would if somebody typed it.
 */
export function readFileDate(text: string): PubDate {
  // EndNote, of what has not appeared yet: "0000"
  if (/^0+$/.test(text)) return {};
  const inPoints = /^\d\d?\.\d\d?\.\d{4}$/.test(text) && readTypedDate(text, 'mdy');
  if (inPoints) return inPoints;
  const date = parseDate(text.replace(/^(\d{4})-(\d{4})$/, '$1–$2'));
  return (date.literal && readTypedDate(text, 'mdy')) || date;
}
