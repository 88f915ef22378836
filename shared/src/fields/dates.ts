import type { PubDate } from '../reference/types';

/** A date as the editor shows it: its numbers as texts, or what the user wrote. */
export interface FormDate {
  day?: string;
  month?: string;
  year?: string;
  freestyle?: string;
  /** The parts stand where they were typed, though they make no date: no other order is looked for. */
  isInOrder?: boolean;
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

const isWithin = (part: string | undefined, highest: number): part is string =>
  Number(part) >= 1 && Number(part) <= highest;

/**
 * A date whose parts were typed in another order than month, day, year, in the places where they belong. A first number
 * that is no month tells: "2020-05-17", "2020", "17.05.2020". Others stay as they are. Where a sign was typed behind the
 * first number, no year runs on from it: "20.05.12" is no December of 2005.
 */
export function settleDate(date: FormDate, mayRunOn = true): FormDate {
  const { month = '', day = '', year = '' } = date;
  if (!month || isWithin(month, 12)) return date;
  const digits = mayRunOn ? month + day + year : '';
  const [, y, m, d] = /^(\d{4})(?:(0[1-9]|1[0-2]|[1-9]$)(0[1-9]|[12]\d|3[01])?)?$/.exec(digits) ?? [];
  if (y) return { year: y, ...(m && { month: m }), ...(d && { day: d }) };
  return isWithin(day, 12) && isWithin(month, 31) ? { ...date, month: day, day: month } : date;
}

/** Reads the date of a form. What is no number is left to the parser of dates, and parts that make no date stay a text. */
export function _decodeDate(form: FormDate | undefined, parseDate: (text: string) => PubDate): PubDate {
  const { freestyle, ...parts } = form?.isInOrder ? form : settleDate(form ?? {});
  if (hasLetterOrDigit(freestyle)) return parseDate(freestyle);
  const [year, month, day] = [parts.year, parts.month, parts.day].map(readNumber);
  if (month || day) {
    const isDate = year && isWithin(month, 12) && (!day || isWithin(day, 31));
    if (isDate) return { year, month, ...(day && { day }) };
    const literal = [parts.month, parts.day, parts.year].filter(Boolean).join('/');
    return { literal, ...(year && { year }) };
  }
  // The parser takes a short number for a part of a longer date.
  if (/^\s*\d{1,2}\s*$/.test(parts.year ?? '')) return year ? { year } : {};
  return hasLetterOrDigit(parts.year) ? parseDate(parts.year) : {};
}
