import type { PubTypeId } from '../reference/pubTypeIds';
import type { Pub } from '../reference/types';

/** What is written on a day and often has the same title: "Letter to Max Brod", a daily column. */
const worksOfADay: ReadonlySet<PubTypeId | undefined> = new Set([
  'RF_BROADCAST',
  'RF_INTERVIEW',
  'RF_LETTER',
  'RF_NEWS_ARTICLE',
  'RF_PERSONAL_COMMUNICATION',
]);

/** A year or another number that counts. "In press" is none, nor the volume 0 of what appeared online first. */
const readNumber = (value: unknown) => (/^\s*\d+\s*$/.test(String(value ?? '')) ? Number(value) : 0);

function numbersOf({ pubtype, published, volume, issue }: Pub): number[] {
  const { year, month, day } = published ?? {};
  return [year, volume, issue, ...(worksOfADay.has(pubtype) ? [month, day] : [])].map(readNumber);
}

/** The addresses of a web page. Those of other works differ by who lists them. */
const addressesOf = ({ pubtype, url }: Pub): string[] =>
  pubtype === 'RF_WEBSITE' && Array.isArray(url)
    ? url.map((link) => link.toLowerCase().replace(/^https?:\/\/(?:www\.)?|\/$/g, ''))
    : [];

/**
 * Whether two references with the same title and names are different works all the same: yearly reports, editorials,
 * volumes, letters of one person, the pages "About us" of two sites.
 */
export function areApart(a: Pub, b: Pub): boolean {
  const theirNumbers = numbersOf(b);
  if (numbersOf(a).some((number, place) => number && theirNumbers[place] && number !== theirNumbers[place])) {
    return true;
  }
  const [ours, theirs] = [addressesOf(a), addressesOf(b)];
  return ours.length > 0 && theirs.length > 0 && !ours.some((address) => theirs.includes(address));
}
