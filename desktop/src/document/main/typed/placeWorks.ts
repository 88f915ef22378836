import {
  alignWords,
  findWords,
  findWordsAndRanges,
  isNumber,
  isSimilar,
  isYear,
  type TextWord,
} from './alignWords';
import { clean, wordsOf } from './citationText';
import { findNumber } from './readPage';

/** A work of a citation, at its place in a text. */
export interface PlacedWork {
  index: number;
  /** The work as the program prints it, up to the next one. Empty if the text has none of its words. */
  printed: string;
  /** Its words in the text. Undefined for those that the user has removed. */
  words: readonly (TextWord | undefined)[];
  /** What the user has typed before its address, as in "83 (1989): 570, https://doi.org/…" */
  inside: string;
  from: number;
  to: number;
}

/** Finds what the user has typed before the address of a work. */
function findInside(words: readonly TextWord[], text: string): string {
  const address = words.findIndex(({ word }) => /^https?$/.test(word));
  const typed = clean(text.slice(words[address - 1]?.to, words[address]?.from)).replace(
    /^[\s,:]+|[\s,]+$/g,
    '',
  );
  return address > 0 ? typed.replace(/^(?=[^([])/, ', ') : '';
}

/** Matches "and", "de" and the like. The user may have typed them, too. */
const smallWord = /^\p{Ll}{1,3}$/u;

/** Finds the places of the works by their words. Leaves out works without any word in the text. */
function placeInOrder(works: readonly string[], text: string, order: readonly number[]): PlacedWork[] {
  const words = order.flatMap((index) =>
    findWordsAndRanges(works[index]!).map((word) => ({ ...word, index })),
  );
  // In "[1, Table 3]", 3 is no work.
  const areNumbers = words.every(({ word }) => isNumber(word));
  const others = findWordsAndRanges(text).filter(
    ({ word, startScore }) => !areNumbers || !isNumber(word) || startScore > 0,
  );
  const inText = alignWords(words, others, isSimilar);
  return order.flatMap((index): PlacedWork[] => {
    const own = inText.filter((_, i) => words[i]!.index === index);
    const found = own.filter((word) => word !== undefined);
    const first = found[0];
    const last = own.at(-1) ?? found.findLast(({ word }) => !smallWord.test(word));
    if (!first || !last || found.every(({ word }) => smallWord.test(word))) return [];
    const inside = findInside(found, text);
    return [{ index, printed: works[index]!, words: own, inside, from: first.from, to: last.to }];
  });
}

/**
 * Finds the place of a work without any of its words: behind its old number, as in "[6, Table 3]", or directly before the
 * page that stands for it, as in "(see 45)" and "Ibid., 45."
 */
function placeLoneWork([work = '', ...others]: readonly string[], text: string): PlacedWork[] {
  const [first = ''] = wordsOf(work);
  const hasNumber = isNumber(first) && !isYear(first);
  // "(25)" has only the page, if the author is suppressed. The user may replace it with "xii".
  const isPageAlone = wordsOf(work).length === 0;
  // "[7]" in a style with names comes from another style.
  const isForeign = !hasNumber && text.includes('[');
  if (others.length > 0 || isForeign) return [];
  const word = findWords(text).find((one) => isPageAlone || (hasNumber && isNumber(one.word)));
  const from = word?.from ?? (hasNumber ? -1 : findNumber(text));
  if (from < 0) return [];
  const words = [isPageAlone ? word : undefined];
  return [{ index: 0, printed: '', words, inside: '', from, to: hasNumber ? word!.to : from }];
}

/**
 * Finds the place of a work whose words are gone. The user may have left only its page, "(45; Smith)", or damaged its
 * number, such as "[10, p. 45]" to "[1, p. 45]".
 */
function placeRemoved(
  index: number,
  printed: string,
  placed: readonly PlacedWork[],
  text: string,
): PlacedWork[] {
  const start = placed.findLast((one) => one.index < index)?.to ?? 0;
  const end = placed.find((one) => one.index > index)?.from ?? text.length;
  const place = { index, printed: '', words: [undefined], inside: '' };
  const damaged = findWords(text).find(
    (word) => word.from >= start && word.to <= end && word.startScore === 4 && isNumber(word.word),
  );
  if (damaged && isNumber(wordsOf(printed)[0] ?? ''))
    return [{ ...place, from: damaged.from, to: damaged.to }];
  const parts = [...text.slice(start, end).matchAll(/[^;]+/g)];
  // The text next to another work belongs to that work.
  const own = parts.slice(start > 0 ? 1 : 0, end < text.length ? -1 : undefined);
  return own.slice(0, 1).flatMap(({ 0: part, index: at }) => {
    const number = findNumber(part);
    const from = start + at + number;
    return number < 0 ? [] : [{ ...place, from, to: from }];
  });
}

/**
 * Finds the works of a citation in a text: in their printed order, or in the order of the text if the user has moved
 * them. Leaves out works that the user has removed, unless their page or a damaged number is still there.
 */
export function placeWorks(works: readonly string[], text: string): PlacedWork[] {
  const inPrintedOrder = works.map((_, index) => index);
  const inText = wordsOf(text);
  const own = works.map(wordsOf);
  /** For each work, the place of the first word in the text that only this work has, or -1. */
  const firstPlaces = own.map((words, i) => {
    const others = own.toSpliced(i, 1).flat();
    return inText.findIndex((word) => words.includes(word) && !others.includes(word));
  });
  const moved = inPrintedOrder.toSorted((a, b) => firstPlaces[a]! - firstPlaces[b]!);
  const countFound = (placed: readonly PlacedWork[]) =>
    placed.flatMap(({ words }) => words).filter(Boolean).length;
  const [first, second] = [inPrintedOrder, moved].map((order) => placeInOrder(works, text, order));
  const found = countFound(second!) > countFound(first!) ? second! : first!;
  if (found.length === 0) return placeLoneWork(works, text);
  const removed = inPrintedOrder.filter((i) => !found.some(({ index }) => index === i));
  return [...found, ...removed.flatMap((index) => placeRemoved(index, works[index]!, found, text))].sort(
    (a, b) => a.from - b.from,
  );
}
