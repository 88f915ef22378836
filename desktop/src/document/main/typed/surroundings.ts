import { isYear, workMark } from './alignWords';
import { clean, cutBetween } from './citationText';
import { type PlacedWork, placeWorks } from './placeWorks';
import { conjunction, findNumber } from './readPage';

/**
 * The text before and after the words of one work. A side is undefined if the work's own word next to it is gone and it
 * is unclear what was added.
 */
export interface Surroundings {
  /** Where the work is in the text. Undefined if the user has removed it. */
  at?: number;
  before?: string;
  after?: string;
}

/**
 * Returns the text behind a work without the sign that ends the work, such as the quotation mark of its title or the "/"
 * of its address. A comma or full stop may stand before it: "“Vote,” my notes"
 */
function dropEndSign(text: string, printed: string): string {
  // The title's own question mark: "“What Affects Turnout?, 115”"
  const behind = /[?!][^\p{L}\p{N}]*$/u.test(printed) ? text.replace(/^[?!]/, '') : text;
  const endSign = /[”»/](?=[^\p{L}\p{N}]*$)/u.exec(printed)?.[0];
  const signs = /^[^\p{L}\p{N}]*/u.exec(behind)![0];
  const end = endSign ? signs.indexOf(endSign) + 1 : 0;
  return (/[,.](?=.$)/.exec(signs.slice(0, end))?.[0] ?? '') + behind.slice(end);
}

/** Returns the sign that the style puts between a work and the next one. */
const signOf = (printed: string): string | undefined => /[;,](?=[^\p{L}\p{N}]*$)/u.exec(printed)?.[0];

export const cited = '(?:quoted|cited|reprinted|zitiert|cité)';
/** Matches words that refer to the work before, so that the two must stay in this order. */
const refersBack = RegExp(`^(?:${conjunction}$|(?:as )?${cited} )`, 'i');

/**
 * Returns the words before a work. If they take the place of the style's sign between two works, they begin with what the
 * user has typed instead: " and", ", quoted in". `previous` is the work before, as the program prints it.
 */
function readPrefix(before: string, previous = ''): string {
  const words = clean(before.replace(/^\s*[;,.]/, '')).trim();
  const sign = /^\s*[;,.]/.exec(before)?.[0].trim();
  // In "[1, quoted in 2]", the comma doesn't stand for the style's "], [".
  const isStyleSign =
    sign === signOf(previous) && !refersBack.test(words) && (!previous.includes(']') || before.includes('['));
  const isJoint = words && previous && sign !== ';' && !isStyleSign;
  return isJoint ? `${sign ?? ''} ${words}` : words;
}

/** Matches a chapter, a note and the like: ", chap. 2", " § 4" */
const labelled = /^[\s,]*(?:\p{Ll}+\.?|§)\s?\d{1,3}(?!\d)/u;

/**
 * Finds the page or the like in the text behind a work whose last word is gone. The other text there may replace that
 * word.
 */
function findPage(behind: string, printed: string): string | undefined {
  // In the place of a year, a similar number is a mistyped year: "(Smith, 202)"
  const year = /\d{4}(?=\P{N}*$)/u.exec(printed)?.[0];
  if (year?.startsWith(/^\W*(\d\d)/.exec(behind)?.[1] ?? '-')) return undefined;
  // What replaces the pages of an article is a page: "(1990): 302 throughout" for "(1990): 567–73"
  const page = /\p{N}[–-]\p{N}+\P{N}*$/u.test(printed) && /^\W*(\p{N}.*)/su.exec(behind)?.[1];
  if (page) return `p. ${page}`;
  // A page may follow a new title: "(Smith, “New Title” 12)"
  const number = findNumber(behind);
  return number < 0 ? undefined : behind.slice(number);
}

/** Finds what the user has typed around one work. `before` and `behind` are the text up to the neighbouring works. */
function readAround(
  { printed, words, inside, from }: PlacedWork,
  previous: PlacedWork | undefined,
  before: string,
  behind: string,
): Surroundings {
  const rest = dropEndSign(behind, printed);
  const typed = inside + clean(rest);
  // If the work's own words are gone, the text there may replace them, such as a name. Then only words in small letters
  // and pages are surely typed.
  const isBeforeClear = words[0] !== undefined || !/\p{Lu}/u.test(before);
  const isAfterClear = words.at(-1) !== undefined || rest !== behind || labelled.test(typed);
  const after = isAfterClear ? typed : findPage(typed, printed);
  return {
    at: from,
    ...(isBeforeClear && { before: readPrefix(before, previous?.printed) }),
    ...(after !== undefined && { after }),
  };
}

/**
 * Finds the text around each work of a citation. In "(see Jones, 2019, 45; Smith, 2020)", Jones has "see" before it and
 * ", 45" after it. `bare` is the citation as printed without options, with a `workMark` before each work. The text may
 * have these marks, too.
 */
export function findSurroundings(bare: string, text: string): Surroundings[] {
  const [, ...works] = bare.split(workMark);
  const placed = placeWorks(works, text);
  const surroundings: Surroundings[] = works.map(() => ({}));

  let before = text.slice(0, placed[0]?.from).replaceAll(workMark, '');
  for (const [i, work] of placed.entries()) {
    const next = placed[i + 1];
    const rest = text.slice(work.to, next?.from).replaceAll(workMark, '');
    // The next work may have only its year: "(Smith 2019, my notes, 2020)"
    const isYearNext = isYear(next?.words.find(Boolean)?.word);
    const [behind, beforeNext] = next
      ? cutBetween(rest, isYearNext)
      : [rest.trimEnd().replace(/\.(?=[”»]?$)/, ''), ''];
    surroundings[work.index] = readAround(work, placed[i - 1], before, behind);
    // With a prefix, the work gets its name again, and a semicolon before it.
    before = isYearNext ? beforeNext.replace(/^,/, ';') : beforeNext;
  }
  return surroundings;
}
