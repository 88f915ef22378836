import { type PubDate, readTypedDate } from '@reflorium/shared';
import { parseDate, parseLiteral } from '../../library/dates';

/** "1998-" for what still appears, and "1998-99", which is no month. */
function isSpan(text: string): boolean {
  const [, first = '', last = ''] = /^\d\d(\d\d)[-–/](\d\d)$/.exec(text) ?? [];
  return /^\d{4}[-–]+$/.test(text) || (Number(last) > 12 && last > first);
}

/**
 * Reads a date of a file. Several years are printed as such. With points between the numbers, and in a language that the
 * parser doesn't know, a date means what it would if somebody typed it.
 */
export function readFileDate(text: string): PubDate {
  // EndNote, of what has not appeared yet: "0000"
  if (/^0+$/.test(text)) return {};
  if (isSpan(text)) return parseLiteral(text);
  const inPoints = /^\d\d?\.\d\d?\.\d{4}$/.test(text) && readTypedDate(text, 'mdy');
  if (inPoints) return inPoints;
  const date = parseDate(text.replace(/^(\d{4})-(\d{4})$/, '$1–$2'));
  return (date.literal && readTypedDate(text, 'mdy')) || date;
}
