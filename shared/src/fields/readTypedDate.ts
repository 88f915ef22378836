import type { PubDate } from '../reference/types';
import { lazy } from '../text/lazy';
import words from './data/dateWords.json';

/** How a language writes 5/4/2020: the month first, or the day. */
export type DateOrder = 'mdy' | 'dmy';

/** A longer text is no date. */
const longestDate = 100;

const toKey = (word: string) => word.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** From the names of months in many languages, without accents, to their numbers. */
const months = lazy(
  () => new Map(words.months.flatMap((names, at) => names.split(' ').map((name) => [name, at + 1] as const))),
);
/** The number of a month whose name is given in small letters, without accents. */
export const readMonth = (name: string): number | undefined => months().get(name);

/** Days of the week, and what stands between the parts of a date or behind its numbers. */
const idleWords = lazy(() => new Set([...words.weekdays, words.others].join(' ').split(' ').map(toKey)));

/** As pages and systems write it behind or before a date: "at 10:30 AM", "T10:30:00+02:00", "um 10.30 Uhr". */
const timeOfDay = RegExp(
  [
    String.raw`(?:\s[-–]\s+|\b(?:at|um|kl\.?)\s+|(?<=\d)T|\b)`,
    String.raw`\d{1,2}(?:[:h]\d\d(?::\d\d(?:[.,]\d+)?)?|[.]\d\d(?=\s*(?:[ap]\.?m|uhr)\b))`,
    String.raw`(?:\s*(?:[ap]\.?m\b\.?|uhr\b|h\b))?`,
    String.raw`(?:\s*(?:z|utc|gmt|[a-z]{1,3}[sd]t|[cew]et)\b)?(?:\s*[+-]\d\d:?\d\d)?(?:\s*\([a-z ]+\))?`,
  ].join(''),
  'i',
);

/** A year of two digits is the last one that ended so. */
function toYear(digits: string): string {
  if (digits.length !== 2) return digits;
  const present = new Date().getFullYear();
  return String(present - ((present - Number(digits)) % 100));
}

/** The date of these parts, or undefined where the calendar has no such day. */
export function makeDate(year: string, month?: string, day?: string): PubDate | undefined {
  if (!/^[1-9]\d{2,3}$/.test(year)) return undefined;
  if (!month) return day ? undefined : { year };
  const lastDay = new Date(Date.UTC(Number(year), Number(month), 0)).getUTCDate();
  const isWithin = (part: string, last: number) => Number(part) >= 1 && Number(part) <= last;
  if (!isWithin(month, 12) || (day && !isWithin(day, lastDay))) return undefined;
  return { year, month: String(Number(month)), ...(day && { day: String(Number(day)) }) };
}

/** Two numbers beside a year. Where only one of them can be the month, it is. */
export function orderDate(
  first: string,
  second: string,
  year: string,
  order: DateOrder,
): PubDate | undefined {
  const [month, day] = order === 'mdy' ? [first, second] : [second, first];
  return makeDate(toYear(year), month, day) ?? makeDate(toYear(year), day, month);
}

function readNumbers(numbers: readonly string[], order: DateOrder): PubDate | undefined {
  const [first = '', second = '', third = ''] = numbers;
  switch (numbers.length) {
    case 1: {
      const [, year = first, month, day] = /^(\d{4})(\d\d)(\d\d)?$/.exec(first) ?? [];
      const [, a, b, last] = /^(\d\d)(\d\d)(\d{4})$/.exec(first) ?? [];
      return makeDate(year, month, day) ?? (a && b && last ? orderDate(a, b, last, order) : undefined);
    }
    case 2:
      return first.length > 2 ? makeDate(first, second) : makeDate(second, first);
    case 3:
      return first.length > 2
        ? orderDate(second, third, first, 'mdy')
        : orderDate(first, second, third, order);
    default:
      return undefined;
  }
}

/** The numbers beside the name of a month: a year, and a day on either side. */
function readNamed(month: string, numbers: readonly string[]): PubDate | undefined {
  const [first = '', second = ''] = numbers;
  if (numbers.length === 1) return makeDate(first, month);
  if (numbers.length !== 2) return undefined;
  return first.length > 2 ? makeDate(first, month, second) : makeDate(toYear(second), month, first);
}

/**
 * The day, month or year that a typed or pasted text means, if it says nothing else: in numbers of any order, or in words
 * of many languages. Spans, seasons, "c. 1850" and days without a year are none, and stay as they were typed.
 */
export function readTypedDate(typed: string, order: DateOrder): PubDate | undefined {
  if (typed.length > longestDate) return undefined;
  // A page says what it gives the date of: "Published: 17 May 2020".
  const text = typed
    .normalize('NFKC')
    .replace(timeOfDay, ' ')
    .replace(/^\s*[\p{L} ]+:/u, '');
  // "-380" lies before our era, "2015–" isn't over, and "1850er" are ten years.
  if (/[^\p{L}\p{M}\d\s,;|./()[\]°©\p{Pd}−]|^\s*[\p{Pd}−]|[\p{Pd}−]\s*$|\d{3}[a-z]/u.test(text))
    return undefined;
  const told = (text.match(/\p{L}[\p{L}\p{M}]*/gu) ?? []).map(toKey).filter((word) => !idleWords().has(word));
  const numbers = text.match(/\d+/g) ?? [];
  // Who writes points between the numbers writes the day first in every language.
  const isInPoints = /^\s*\d\d?\.\s*\d\d?\.\s*\d/.test(text);
  if (told.length === 0) return readNumbers(numbers, isInPoints ? 'dmy' : order);
  const month = readMonth(told[0]!);
  return month && told.length === 1 ? readNamed(String(month), numbers) : undefined;
}
