/**
 * An invisible character that marks the start of each work when a citation is printed for comparison with a text. No
 * text in Word contains it.
 */
export const workMark = '\u2062';

/** A word or number, and its place in its text. */
export interface TextWord {
  word: string;
  from: number;
  to: number;
  /**
   * How likely it is that a work starts here: 9 after `workMark`, 4 after ";" or a bracket, 3 after ",", 1 for a number
   * without a label, and otherwise 0.
   */
  startScore: number;
}

/** Matches the abbreviations that users put before a number, without their full stop. */
export const shortLabel = '(?:pp?|S|ch|chap|par|vol|no?|fig|eq|sec|fols?)';
export const longLabel = String.raw`Table|Fig(?:ure|\.)|Chapter|Map|Plate`;
/** Matches what precedes a number that isn't a work: "p. 45", "eq. (2)", "Table 3", "§ 4", but not "(See 3" */
export const label = String.raw`(?:\b${shortLabel}\.|${longLabel}|(?<=[^([,])\p{Lu}\p{L}+\.?|§|\p{N}(?=\())\s?\(?`;
const labelledNumber = RegExp(String.raw`(?<=${label})\p{N}(?!\p{N}{3})`, 'uy');

/** Matches text in which a bracket is open: "[1, quoted in " */
const openBracket = /\[[^\]]*$/;

function scoreStart(text: string, signs: string, from: number): number {
  if (signs.includes(workMark)) return 9;
  // The user has typed "[2]" within "[1, quoted in [2]]".
  if (signs.includes('[') && openBracket.test(text.slice(0, text.lastIndexOf('[', from)))) return 0;
  labelledNumber.lastIndex = from;
  if (labelledNumber.test(text)) return 0;
  if (/[;([]/.test(signs)) return 4;
  if (signs.includes(',')) return 3;
  return isNumber(text[from]!) ? 1 : 0;
}

function createFinder(wordPattern: string) {
  const pattern = RegExp(String.raw`([^\p{L}\p{M}\p{N}]*)(${wordPattern})`, 'gu');
  return (text: string): TextWord[] =>
    Array.from(text.matchAll(pattern), ({ 1: signs = '', 2: word = '', index }) => {
      const from = index + signs.length;
      return {
        word,
        from,
        to: from + word.length,
        startScore: scoreStart(text, signs, from),
      };
    });
}

/** Parts a name from a number that a user has typed without a space: "Smith45" */
const anyWord = String.raw`[\p{L}\p{M}]{3,}|[\p{L}\p{M}\p{N}]+`;
export const findWords = createFinder(anyWord);
/** Takes a range such as "637–63" for one word. Users who make "637–38" of it have replaced it as a whole. */
export const findWordsAndRanges = createFinder(String.raw`\p{N}+[–-]\p{N}+(?![\p{L}\p{N}])|${anyWord}`);

export const isNumber = (word: string) => /^\p{N}/u.test(word);
export const isYear = (word = '') => /^\p{N}{4}/u.test(word);

/** Returns how well `b` matches `a`, or 0 if it doesn't. */
type Likeness = (a: string, b: string) => number;

export const isSame: Likeness = (a, b) => (a.toLowerCase() === b.toLowerCase() ? 15 : 0);

/** Whether one of the words has lost a letter or two at an end, because the user has pressed a key too often. */
function isDamaged(a: string, b: string): boolean {
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  const isNear = short.length > 3 && long.length - short.length < 3 && !isNumber(long);
  return isNear && (long.startsWith(short) || long.endsWith(short));
}

/**
 * Also matches "2020a" and "2020b", because the letters depend on the other works in the document, and damaged words, such
 * as "Smith" and "mith".
 */
export const isSimilar: Likeness = (a, b) =>
  isSame(a, b) || (/^\p{N}{4}/u.exec(a)?.[0] === b.slice(0, 4) ? 14 : isDamaged(a, b) ? 12 : 0);

/**
 * Also matches two different numbers or two different years, because works may have been renumbered. Two such matches
 * count more than one exact match.
 */
export const isSameOrRenumbered: Likeness = (a, b) =>
  isSame(a, b) || (isNumber(a) && isNumber(b) && isYear(a) === isYear(b) ? 12 : 0);

/**
 * The most pairs of words to compare. In longer texts, which users don't write, only the identical words at the start
 * are matched.
 */
const mostPairs = 4_000_000;

/**
 * Returns for each word of `a` its match in `b`, or undefined. The matches are in the same order in both texts. Of all
 * possible alignments, this is the one with the highest sum of `likeness` and `startScore`.
 */
export function alignWords(
  a: readonly TextWord[],
  b: readonly TextWord[],
  likeness: Likeness = isSame,
): (TextWord | undefined)[] {
  if (a.length * b.length > mostPairs) {
    const firstOther = a.findIndex(({ word }, i) => word !== b[i]?.word);
    return a.map((_, i) => (firstOther < 0 || i < firstOther ? b[i] : undefined));
  }
  const width = b.length + 1;
  const best = new Uint32Array((a.length + 1) * width);
  const areBoth = new Uint8Array(best.length);
  for (let i = a.length - 1; i >= 0; i--) {
    for (let j = b.length - 1; j >= 0; j--) {
      const at = i * width + j;
      const like = likeness(a[i]!.word, b[j]!.word);
      const one = Math.max(best[at + width]!, best[at + 1]!);
      // A name belongs to the year behind it: in "(Smith, 2004, and Smith, 2016)", the second one to 2016.
      const isName = areBoth[at + width + 1] && !isNumber(a[i]!.word) && isNumber(a[i + 1]!.word);
      const both = like && like + b[j]!.startScore + (isName ? 5 : 0) + best[at + width + 1]!;
      best[at] = Math.max(one, both);
      areBoth[at] = like > 0 && both >= one ? 1 : 0;
    }
  }
  const found: (TextWord | undefined)[] = [];
  for (let j = 0; found.length < a.length; ) {
    const at = found.length * width + j;
    if (areBoth[at]) found.push(b[j++]);
    else if (j < b.length && best[at + 1] === best[at]) j++;
    else found.push(undefined);
  }
  return found;
}
