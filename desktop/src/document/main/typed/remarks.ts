import type { WordText } from '../../../csl/main/convertCslOutput';
import { alignWords, findWords, isSimilar } from './alignWords';
import { unpairedIn } from './citationText';

/*
 * Users also type amid the words of a work: "1919/" before its year, "[The Farms]" behind its title. No option can
 * express such a remark, so it is stored with the words on both sides: "Smith…1919/2006", "fermes [The Farms]…1999". It is
 * printed between the same two words, if they stand side by side in exactly one place. When a style shortens a work that
 * was cited before, these words are missing, and so is the remark. It returns with them.
 */

/** Stands for what the style prints between the two words, which is "…" in the examples above. */
const styleSigns = '\u2063';

/** Puts `styleSigns` in the place of `signs`, which the user's text contains before or behind the remark. */
function markSigns(typed: string, signs: string): string {
  if (typed.startsWith(signs)) return styleSigns + typed.slice(signs.length);
  return typed.endsWith(signs) ? typed.slice(0, -signs.length) + styleSigns : typed;
}

/**
 * Finds the remarks in a citation. Typed words that have become options are no remarks. These texts tell them apart:
 *
 * - `text`, as the user has left it: "(see Smith, 1919/2006)"
 * - `printed`, as the program had written it: "(Smith, 2006)"
 * - `learnt`, as the program prints it with the new options: "(see Smith, 2006)"
 * - `bare`, the same without options: "(Smith, 2006)"
 */
export function findRemarks(text: string, printed: string, learnt: string, bare: string): string[] {
  const words = findWords(printed);
  const fromOptions = findWords(learnt).map(({ word }) => word);
  for (const { word } of findWords(bare))
    if (fromOptions.includes(word)) fromOptions.splice(fromOptions.indexOf(word), 1);
  const inText = alignWords(words, findWords(text));
  return inText.slice(1).flatMap((behind, i) => {
    const before = inText[i];
    if (!before || !behind || fromOptions.includes(before.word)) return [];
    const signs = printed.slice(words[i]!.to, words[i + 1]!.from);
    const typed = text.slice(before.to, behind.from);
    // ";" and "]" end a work. What is typed between two works is an option.
    const typedWords = /[;\]]/.test(signs) ? [] : findWords(typed);
    const isRemark = typedWords.length > 0 && !typedWords.some(({ word }) => fromOptions.includes(word));
    // In "Smith’s (2020)", the user has moved the program's bracket.
    return isRemark && unpairedIn(typed) === unpairedIn(signs)
      ? [before.word + markSigns(typed, signs) + behind.word]
      : [];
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

/** Adds remarks to a printed citation, where it has the words on both sides. */
export function addRemarks(text: WordText, remarks: readonly string[] = []): WordText {
  let result = text;
  for (const remark of remarks) {
    const [first, ...others] = findWords(remark);
    const last = others.at(-1);
    if (!first || !last) continue;
    const words = findWords(result.string);
    const places = words.filter(
      ({ word }, i) => isSimilar(first.word, word) && isSimilar(last.word, words[i + 1]?.word ?? ''),
    );
    const [before] = places;
    // With two such places, it might get to a wrong work.
    if (!before || places.length > 1) continue;
    const behind = words[words.indexOf(before) + 1]!;
    const signs = result.string.slice(before.to, behind.from);
    const typed = remark.slice(first.to, last.from).replace(styleSigns, () => signs);
    const next = replacePart(result, before.to, behind.from, typed);
    // In another style, a bracket may lose its counterpart: "(Smith 2013; published 2021), 212)"
    if (unpairedIn(next.string) === unpairedIn(result.string)) result = next;
  }
  return result;
}
