import { type AuthorName, fieldNames, type Pub, type PubDate } from '@reflorium/shared';
import { isPlainRecord, isString } from '../../runtime/objects';
import { autoClean as cleanName, toString as writeNames } from '../authors';
import { autoClean as cleanDate, extractDate } from '../dates';
import { parseAuthor } from '../parseNames';
import { repairText } from './repairText';

/** The names of a text or list as records. Between semicolons a comma stands inside a name. */
function readNames(value: unknown): AuthorName[] {
  if (isString(value)) return value.split(value.includes(';') ? ';' : ',').map((name) => parseAuthor(name));
  if (!Array.isArray(value)) return [];
  return value.flatMap((name) => {
    if (isString(name)) return parseAuthor(repairText(name));
    if (!isPlainRecord(name)) return [];
    cleanName(name);
    return name as AuthorName;
  });
}

/** What databases write where nobody is named. References then begin with the title. */
const nobody =
  /^(?:\[(?:anon(?:ymous)?|no authors?[^\]]*|s\. ?n)\.?\]|no authors? (?:listed|given|name available)|n\/a)?\.?$/i;

export function cleanNames(pub: Pub): void {
  for (const field of fieldNames.author) {
    if (pub[field]) pub[field] = readNames(pub[field]).filter((name) => !nobody.test(writeNames(name)));
  }
}

/** Members that some formats give a date's parts in: the beginning of their names, and the date that they make. */
const flatDates = [
  ['', 'published'],
  ['acc', 'accessed'],
  ['filed', 'filed'],
] as const;

/** A year of its own beside a fuller date of that year adds nothing to it. */
const saysMore = (date: PubDate, than: PubDate) => date.year === than.year && !than.month && !than.season;

export function cleanDates(pub: Pub): void {
  for (const [prefix, field] of flatDates) {
    const stored = pub[field] && cleanDate(pub[field]);
    extractDate(pub, prefix, field);
    if (stored && pub[field] && saysMore(stored, pub[field])) pub[field] = stored;
  }
  for (const field of fieldNames.date) if (pub[field]) pub[field] = cleanDate(pub[field]);
}
