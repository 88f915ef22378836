import type { WordText } from '../../../csl/main/convertCslOutput';
import { alignWords, findWords, isSameExceptLetter, type TextWord } from './alignWords';
import { halfPairsOf } from './citationText';

/*
 * Users also type amid the words of a work: "[The Farms]" behind its title, "1919/" before its year. No option can
 * express such a remark, so it is stored with the words around it: "fermes [The Farms], 1999". It is printed wherever
 * these two words stand side by side. A short note hides it until it is a full note again.
 */

/**
 * Finds the remarks in a citation. `printed` is what the program had written there, `now` what it prints after typed
 * words have become options, and `bare` the same without options. Words from options aren't remarks.
 */
export function findRemarks(text: string, printed: string, now: string, bare: string): string[] {
  const words = findWords(printed);
  const options = findWords(now).map(({ word }) => word);
  for (const { word } of findWords(bare))
    if (options.includes(word)) options.splice(options.indexOf(word), 1);
  const inText = alignWords(words, findWords(text));
  return inText.slice(1).flatMap((behind, i) => {
    const before = inText[i];
    if (!before || !behind || options.includes(before.word)) return [];
    const typed = text.slice(before.to, behind.from);
    const own = printed.slice(words[i]!.to, words[i + 1]!.from);
    // Between two works, typed words are options.
    const added = /[;\]]/.test(own) ? [] : findWords(typed);
    const isRemark = added.length > 0 && !added.some(({ word }) => options.includes(word));
    // In "Smith’s (2020)", the user has moved the program's bracket.
    return isRemark && halfPairsOf(typed) === halfPairsOf(own) ? [text.slice(before.from, behind.to)] : [];
  });
}

/** Replaces a part of a text and moves the formatting behind it. */
export function replacePart(
  { string, styles, works }: WordText,
  from: number,
  to: number,
  part: string,
): WordText {
  const move = (offset: number) =>
    offset < to ? Math.min(offset, from) : offset + part.length - (to - from);
  return {
    string: string.slice(0, from) + part + string.slice(to),
    styles: {
      styleEntry: styles.styleEntry.map(({ style, offsets }) => ({
        style,
        offsets: offsets.split(',').map(Number).map(move).join(','),
      })),
    },
    works,
  };
}

/** Adds remarks to a citation where it has the words around them. */
export function addRemarks(text: WordText, remarks: readonly string[] = []): WordText {
  let result = text;
  for (const remark of remarks) {
    const [first, ...others] = findWords(remark) as [TextWord, ...TextWord[]];
    const last = others.at(-1)!;
    const words = findWords(result.string);
    const places = words.filter(
      ({ word }, i) =>
        isSameExceptLetter(first.word, word) && isSameExceptLetter(last.word, words[i + 1]?.word ?? ''),
    );
    const [before] = places;
    // With two such places, it might get to a wrong work.
    if (!before || places.length > 1) continue;
    const behind = words[words.indexOf(before) + 1]!;
    const next = replacePart(result, before.to, behind.from, remark.slice(first.to, last.from));
    // In another style, the brackets may not fit: "(Smith 2013; published 2021), 212)"
    if (halfPairsOf(next.string) === halfPairsOf(result.string)) result = next;
  }
  return result;
}
