import type { PubDate } from '@reflorium/shared';
import { dateToCSL } from './csl/dates';

/** The season or the span of months beside a date's year, as in "Spring 2020" and "Jan./Feb. 2020". */
export function getMonthText(date: PubDate): string {
  const { year, season, literal } = date;
  if (!literal || !year) return season ?? '';
  return dateToCSL(date).literal ? '' : literal.replace(year, '').trim();
}
