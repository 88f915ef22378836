import type { PubDate } from '../reference/types';

/** A date as the editor shows it: its numbers as texts, or what the user wrote. */
export interface FormDate {
  day?: string;
  month?: string;
  year?: string;
  freestyle?: string;
}

const isSet = (part: unknown) => part !== undefined && part !== null && part !== '' && Number(part) !== 0;
const twoDigits = (part: unknown) => String(part).padStart(2, '0');

export function _encodeDate({ year, month, day, season, literal, unparsed }: PubDate): FormDate {
  if (isSet(year)) {
    if (isSet(season)) return { freestyle: `${season} ${year}` };
    const numbers = { year: String(year), ...(isSet(month) && { month: twoDigits(month) }) };
    if (isSet(month) && isSet(day)) return { ...numbers, day: twoDigits(day) };
    if (isSet(month) || !literal) return numbers;
  }
  const freestyle = literal || season || unparsed;
  return freestyle ? { freestyle } : {};
}

const readNumber = (part: string | undefined) => /^\s*0*([1-9]\d*)/.exec(part ?? '')?.[1];
const hasLetterOrDigit = (text: string | undefined): text is string => /[\p{L}\p{N}]/u.test(text ?? '');

/** Reads the date of a form. What is no number is left to the parser of dates. */
export function _decodeDate(form: FormDate | undefined, parseDate: (text: string) => PubDate): PubDate {
  const { freestyle, ...parts } = form ?? {};
  if (hasLetterOrDigit(freestyle)) return parseDate(freestyle);
  const [year, month, day] = [parts.year, parts.month, parts.day].map(readNumber);
  if (year && month) return { year, month, ...(day && { day }) };
  // The parser takes a short number for a part of a longer date.
  if (/^\s*\d{1,2}\s*$/.test(parts.year ?? '')) return year ? { year } : {};
  return hasLetterOrDigit(parts.year) ? parseDate(parts.year) : {};
}
