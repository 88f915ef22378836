import { alignWords, findWords, isSameOrRenumbered } from './alignWords';

/**
 * An invisible character that marks the start of each work when a citation is printed for comparison with a text. No
 * text contains it.
 */
export const workMark = '\u2062';

/**
 * The text before and after the words of one work. A side is undefined if the work's own word next to it is gone,
 * because then it is unclear what was added. Only pages are recognised even so.
 */
export interface Surroundings {
  before?: string;
  after?: string;
}

const pairs = ['()', '[]', '“”', '«»'];

/** Removes brackets and quotation marks that have no counterpart in the text, such as the "]" of "], 45". */
export function dropHalfPairs(text: string): string {
  const half = new Set<number>();
  for (const [open, close] of pairs) {
    const opened: number[] = [];
    for (const [at, sign] of [...text].entries()) {
      if (sign === open) opened.push(at);
      else if (sign === close && opened.pop() === undefined) half.add(at);
    }
    for (const at of opened) half.add(at);
  }
  return [...text].filter((_, at) => !half.has(at)).join('');
}

/**
 * Removes punctuation that belongs to the citation, such as the full stop of "Ibid., 45". Returns an empty string if
 * the text has no words, because punctuation alone is no addition.
 */
const clean = (text: string): string =>
  findWords(text).length > 0
    ? dropHalfPairs(text)
        .replace(/^\.(?=\W)/, '')
        .trimEnd()
    : '';

const number = String.raw`\p{N}+\p{L}?(?:\s?[–-]\s?\p{N}+)?`;
const pageLabel = String.raw`(?:pp?|S)\.?\s?`;
/** A number such as 2020 is a year, unless "p." precedes it. */
const noYear = String.raw`(?!(?:1[5-9]|20)\d\d(?!\d))`;
/** Matches pages as users type them, such as ", pp. 45–47, 50" and "S. 45 ff." What follows them is a remark. */
export const pages = new RegExp(
  String.raw`^[\s,:]*(?:${pageLabel}|${noYear})(?<page>${number}(?:,\s?${number})*(?:\s?ff?\.?)?)(?![\p{L}\p{N}])(?<remark>.*)$`,
  'su',
);

/**
 * Splits the text between two works at their separator: ";", or "," between numbers. Returns two empty strings if there
 * is none, because a word such as "and" belongs to neither work.
 */
function cutBetween(between: string, work: string): [after: string, before: string] {
  const last = /;\s*$/.test(work) ? between.lastIndexOf(';') : -1;
  const cut = last < 0 ? between.search(/[,;][^,;]*$/) : last;
  return cut < 0 ? ['', ''] : [between.slice(0, cut), between.slice(cut + 1)];
}

export const wordsOf = (text: string): string[] => findWords(text.toLowerCase()).map(({ word }) => word);

/** A work of a citation, at its place in a text. */
interface PlacedWork {
  index: number;
  /** The work as the program prints it, with the signs up to the next one. */
  printed: string;
  from: number;
  to: number;
  hasFirstWord: boolean;
  hasLastWord: boolean;
}

/** Finds the places of the works by their words. Leaves out works without any word in the text. */
function placeWorks(works: readonly string[], text: string): PlacedWork[] {
  const words = works.flatMap((work, index) => findWords(work).map((word) => ({ ...word, index })));
  const inText = alignWords(words, findWords(text), isSameOrRenumbered);
  return works.flatMap((printed, index): PlacedWork[] => {
    const own = inText.filter((_, i) => words[i]!.index === index);
    const found = own.filter((word) => word !== undefined);
    const [first, last] = [found[0], found.at(-1)];
    if (!first || !last) return [];
    const ends = { hasFirstWord: own[0] === first, hasLastWord: own.at(-1) === last };
    return [{ index, printed, from: first.from, to: last.to, ...ends }];
  });
}

/** Finds the place of a page without its work, which the sentence or the previous note names: "(45)", "Ibid., 45." */
function placeLonePage(works: readonly string[], text: string): PlacedWork[] {
  const sign = Math.max(text.lastIndexOf('('), text.lastIndexOf(','));
  if (works.length !== 1 || sign < 0) return [];
  return [{ index: 0, printed: '', from: 0, to: sign + 1, hasFirstWord: false, hasLastWord: false }];
}

/**
 * Finds the text around each work of a citation. In "(see Jones, 2019, 45; Smith, 2020)", Jones has "see" before it and
 * ", 45" after it. `bare` is the citation as printed without options, with a `workMark` before each work. The numbers in
 * `text` may be older, because another citation was deleted or an undo restored the text.
 */
export function findSurroundings(bare: string, text: string): Surroundings[] {
  const [, ...works] = bare.split(workMark);
  const found = placeWorks(works, text);
  const placed = found.length > 0 ? found : placeLonePage(works, text);
  // If the user has swapped two works, the words of one are no addition to the other.
  const missing = works.flatMap((work, i) => (placed.some(({ index }) => index === i) ? [] : wordsOf(work)));
  const isTyped = (part: string) => !wordsOf(part).some((word) => missing.includes(word));

  const surroundings: Surroundings[] = works.map(() => ({}));
  let before = text.slice(0, placed[0]?.from);
  for (const [i, { index, printed, to, hasFirstWord, hasLastWord }] of placed.entries()) {
    const next = placed[i + 1];
    const rest = text.slice(to, next?.from);
    const [after, beforeNext] = next ? cutBetween(rest, printed) : [rest.trimEnd().replace(/\.$/, ''), ''];
    surroundings[index] = {
      ...(hasFirstWord && isTyped(before) && { before: clean(before).trim() }),
      ...((hasLastWord || pages.test(after)) && isTyped(after) && { after: clean(after) }),
    };
    before = beforeNext;
  }
  return surroundings;
}
