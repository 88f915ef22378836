import type { Pub, PubDate } from '@reflorium/shared';
import { readDay, readMonth } from '../../library/dates/parse';
import { extractISBNs } from '../../runtime/identifiers';

/** Rules for fields that formats share, named after what they do. */

/** Adds an ISSN or ISBN: the first is the record's own, the next other one its alternative. */
export function addNumber(record: Pub, field: 'issn' | 'isbn', number: string): void {
  if (!record[field]) record[field] = number;
  else if (record[field] !== number) record[`${field}_alt`] ||= number;
}

/** Adds the ISBNs in a text. */
export function addIsbns(record: Pick<Pub, 'isbn' | 'isbn_alt'>, text: string): void {
  const isbns = extractISBNs(text, { convert: true, unique: true, normalize: true });
  for (const isbn of isbns) addNumber(record, 'isbn', isbn);
}

/** The parts of a date while a record is filled; its clean-up makes a date of them. */
export type DateParts = Pick<PubDate, 'year' | 'month' | 'day'>;

/**
 * One date of several, the best first, that tell of a work in print, online and so on. A month completes only the
 * year that it belongs to, and a day only its year and month.
 */
export function joinDates(dates: readonly DateParts[]): DateParts {
  const year = dates.find(({ year }) => year)?.year;
  if (!year) return {};
  const ofYear = dates
    .filter((date) => date.year === year)
    .map(({ month, day }) => ({ month: readMonth(month), day: readDay(day) }));
  const month = ofYear.find(({ month }) => month)?.month;
  const day = month && ofYear.find((date) => date.month === month && date.day)?.day;
  return { year, ...(month && { month }), ...(day && { day }) };
}
