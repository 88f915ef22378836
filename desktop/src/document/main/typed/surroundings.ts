import { alignWords, findWords, isSameExceptLetter, type TextWord } from './alignWords';

/**
 * An invisible character that marks the start of each work when a citation is printed for comparison with a text. No
 * text contains it.
 */
export const workMark = '\u2062';

/**
 * The text before and after the words of one work. A side is undefined if the work's own word next to it is gone and it
 * is unclear what was added.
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

const conjunctions = 'and|or|und|oder|et|ou|y|o|&';
const number = String.raw`\p{N}+\p{L}?(?:\s?[–-]\s?\p{N}+)?`;
const pageLabel = String.raw`(?:pp?|S)\.?\s?`;
/** A number such as 2020 is a year, unless "p." precedes it. */
const noYear = String.raw`(?!(?:1[5-9]|20)\d\d(?!\d))`;
/** Matches pages as users type them, such as ", pp. 45–47 and 50" and "S. 45 ff." What follows them is a remark. */
export const pages = new RegExp(
  String.raw`^[\s,:]*(?:${pageLabel}|${noYear})(?<page>${number}(?:(?:,| (?:${conjunctions}))\s?${number})*(?:\s?ff?\.?)?)(?![\p{L}\p{N}])(?<remark>.*)$`,
  'su',
);

/** Matches text between two works that belongs to neither of them: " and " */
const conjunction = RegExp(String.raw`^\W*(?:${conjunctions})?\W*$`, 'i');

/**
 * Splits the text between two works: at ";", else after the page of the first work, else at the last ",". If it has none
 * of these, as in "Smith 2020 quoted in Jones 2021", it belongs to the second work.
 */
function cutBetween(between: string): [after: string, before: string] {
  const page = pages.exec(between.replace(/[\s,]+$/, ''));
  const signs = [between.lastIndexOf(';'), between.lastIndexOf(',')];
  const pageEnd = page ? page[0].length - page.groups!.remark!.length : -1;
  const cut = [signs[0]!, pageEnd, signs[1]!].find((at) => at >= 0) ?? 0;
  const before = between.slice(cut);
  return [between.slice(0, cut), conjunction.test(before) ? '' : before.replace(/^[;,]/, '')];
}

export const wordsOf = (text: string): string[] => findWords(text.toLowerCase()).map(({ word }) => word);

/** A work of a citation, at its place in a text. */
interface PlacedWork {
  index: number;
  /** The sign that ends it after its last word, such as the quotation mark of a title or the "/" of an address. */
  endSign: string;
  /** Its last word, as the program prints it. */
  lastWord: string;
  /** Its words in the text. Undefined for those that the user has removed. */
  words: readonly (TextWord | undefined)[];
  from: number;
  to: number;
}

/** Finds the places of the works by their words. Leaves out works without any word in the text. */
function placeWorks(works: readonly string[], text: string, order: readonly number[]): PlacedWork[] {
  const words = order.flatMap((index) => findWords(works[index]!).map((word) => ({ ...word, index })));
  const inText = alignWords(words, findWords(text), isSameExceptLetter);
  return order.flatMap((index): PlacedWork[] => {
    const own = inText.filter((_, i) => words[i]!.index === index);
    const found = own.filter((word) => word !== undefined);
    const [first, last] = [found[0], found.at(-1)];
    if (!first || !last) return [];
    const endSign = /[”»/](?=[^\p{L}\p{N}]*$)/u.exec(works[index]!)?.[0] ?? '';
    const lastWord = wordsOf(works[index]!).at(-1)!;
    return [{ index, endSign, lastWord, words: own, from: first.from, to: last.to }];
  });
}

/** Finds the works in their printed order, or in the order of the text if the user has moved them. */
function placeInBestOrder(works: readonly string[], text: string): PlacedWork[] {
  const printed = works.map((_, index) => index);
  const inText = wordsOf(text);
  const placeOf = works.map((work) => inText.indexOf(wordsOf(work)[0] ?? ''));
  const moved = printed.toSorted((a, b) => placeOf[a]! - placeOf[b]!);
  const countFound = (placed: readonly PlacedWork[]) =>
    placed.flatMap(({ words }) => words).filter(Boolean).length;
  const [first, second] = [printed, moved].map((order) => placeWorks(works, text, order));
  return countFound(second!) > countFound(first!) ? second! : first!;
}

/** Finds the place of a page without its work, which the sentence or the previous note names: "(45)", "Ibid., 45." */
function placeLonePage(works: readonly string[], text: string): PlacedWork[] {
  const sign = Math.max(text.lastIndexOf('('), text.lastIndexOf(','));
  if (works.length !== 1 || sign < 0) return [];
  return [{ index: 0, endSign: '', lastWord: '', words: [undefined], from: 0, to: sign + 1 }];
}

/**
 * Finds a page, table or note that the user has typed before the last words of a work, as in "Vote 83 (1989): 570,
 * https://doi.org/…"
 */
function findInside({ words }: PlacedWork, text: string): string {
  const found = words.filter((word) => word !== undefined);
  const gaps = found.slice(1).map(({ from }, i) => clean(text.slice(found[i]!.to, from)));
  const typed = gaps.find((gap) => /^\s*[,:].*\p{N}/su.test(gap)) ?? '';
  return typed.replace(/^[\s,:]+/, ', ').replace(/[\s,]+$/, '');
}

/** Returns the text after a work without the work's own last sign. A comma may stand before it: "“Vote,” my notes" */
function dropEndSign(behind: string, endSign: string): string {
  const signs = /^[^\p{L}\p{N}]*/u.exec(behind)![0];
  const end = endSign ? signs.indexOf(endSign) + 1 : 0;
  return (signs.slice(0, end).includes(',') ? ',' : '') + behind.slice(end);
}

/** Finds what the user has typed around one work. `before` and `behind` are the text up to the neighbouring works. */
function readAround(work: PlacedWork, before: string, behind: string, text: string): Surroundings {
  const { endSign, lastWord, words } = work;
  const after = findInside(work, text) + clean(dropEndSign(behind, endSign));
  // If the work's own words are gone, the text there may replace them. Then only "see" and pages are surely typed.
  const isBefore = words[0] !== undefined || !/\p{Lu}/u.test(before);
  // A bare number in the place of a year is a mistyped year: "(Smith, 202)"
  const isPage = pages.test(after) && !(/^\d{4}/.test(lastWord) && /^\W*\d/.test(after));
  const isAfter = words.at(-1) !== undefined || dropEndSign(behind, endSign) !== behind || isPage;
  return { ...(isBefore && { before: clean(before).trim() }), ...(isAfter && { after }) };
}

/**
 * Finds the text around each work of a citation. In "(see Jones, 2019, 45; Smith, 2020)", Jones has "see" before it and
 * ", 45" after it. `bare` is the citation as printed without options, with a `workMark` before each work.
 */
export function findSurroundings(bare: string, text: string): Surroundings[] {
  const [, ...works] = bare.split(workMark);
  const found = placeInBestOrder(works, text);
  const placed = found.length > 0 ? found : placeLonePage(works, text);
  const surroundings: Surroundings[] = works.map(() => ({}));

  let before = text.slice(0, placed[0]?.from);
  const removed = works.findIndex((_, i) => !placed.some(({ index }) => index === i));
  if (removed >= 0 && before.includes(';')) {
    // The user has removed the name of the first work, but not its page: "(45; Smith)"
    const [behind, beforeNext] = cutBetween(before);
    const after = clean(behind.replace(/^[([]/, ''));
    if (pages.test(after)) surroundings[removed] = { after };
    before = beforeNext;
  }
  for (const [i, work] of placed.entries()) {
    const next = placed[i + 1];
    const rest = text.slice(work.to, next?.from);
    const [behind, beforeNext] = next ? cutBetween(rest) : [rest.trimEnd().replace(/\.$/, ''), ''];
    surroundings[work.index] = readAround(work, before, behind, text);
    before = beforeNext;
  }
  return surroundings;
}
