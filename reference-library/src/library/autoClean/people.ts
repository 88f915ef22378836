import { type AuthorName, fieldNames, type Pub } from '@reflorium/shared';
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

export function cleanNames(pub: Pub): void {
  for (const field of fieldNames.author) {
    if (pub[field]) pub[field] = readNames(pub[field]).filter((name) => writeNames(name) !== '');
  }
}

/** Gathers the year, month and day that some formats give as members of their own, and cleans every date. */
export function cleanDates(pub: Pub): void {
  extractDate(pub, '', 'published');
  extractDate(pub, 'acc', 'accessed');
  extractDate(pub, 'filed', 'filed');
  for (const field of fieldNames.date) if (pub[field]) pub[field] = cleanDate(pub[field]);
}
