import type { WordStyles, WordText } from '../../csl/main/convertCslOutput';
import { splitText } from './compareTokens';

/** A word, number, sign or blank, and where it begins in its text. */
export interface Token {
  text: string;
  at: number;
}

export const textsOf = (tokens: readonly Token[]): string[] => tokens.map(({ text }) => text);
export const joinTokens = (tokens: readonly Token[]): string => textsOf(tokens).join('');

/** A part of a merged text: it stands for a token of the program's, or a user has typed it there. */
export type Piece = { text: string; own: Token } | { text: string; typed: number };

/** A text that stands in Word, which doesn't tell its styles. */
export interface ShownText {
  string: string;
  styles?: WordStyles;
  /** The works that the program had printed there, in their order. */
  works?: readonly string[];
}

/** The tokens of a text, or of a part of it that begins at `at`. */
export function toTokens(text: string, at = 0): Token[] {
  return splitText(text).map((token) => {
    at += token.length;
    return { text: token, at: at - token.length };
  });
}

type Run = WordStyles['styleEntry'][number];
const toRun = (style: Run['style'], from: number, to: number): Run => ({ style, offsets: `${from},${to}` });
const readRuns = ({ styles, string }: ShownText) =>
  (styles?.styleEntry ?? []).map(({ style, offsets }) => {
    const [from = 0, to = 0] = offsets.split(',').map(Number);
    return { style, from, to, isWhole: to - from === string.length };
  });

/** Puts a merged text together, with the program's styles in `next` and those that users have given their own words. */
export function writePieces(pieces: readonly Piece[], shown: ShownText, next: WordText): WordText {
  let string = '';
  /** Where the characters of both texts stand now. */
  const own: number[] = [];
  const typed: number[] = [];
  for (const piece of pieces) {
    const { text } = piece;
    const [places, at, length] =
      'own' in piece ? [own, piece.own.at, piece.own.text.length] : [typed, piece.typed, text.length];
    // A corrected name may be shorter or longer.
    for (let i = 0; i < length; i++) {
      places[at + i] = string.length + (i < length - 1 ? Math.min(i, text.length - 1) : text.length - 1);
    }
    string += text;
  }
  const styleEntry = readRuns(next).flatMap(({ style, from, to, isWhole }): Run[] => {
    // Before and behind all of it too.
    if (isWhole) return [toRun(style, 0, string.length)];
    const kept = own.slice(from, to).filter((place) => place !== undefined);
    return kept.length > 0 ? [toRun(style, kept[0]!, kept.at(-1)! + 1)] : [];
  });
  const runs = readRuns(shown);
  // Who types on behind a title in italics has not chosen them.
  const isInherited = (style: Run['style'], at: number) =>
    typed[at - 1] === undefined && runs.some((run) => run.style === style && run.from < at && run.to >= at);
  for (const { style, from, to, isWhole } of runs) {
    let start = from;
    for (let at = from; at < to && !isWhole; at++) {
      if (typed[at + 1] === typed[at]! + 1 && at + 1 < to) continue;
      if (typed[start] !== undefined && !isInherited(style, start))
        styleEntry.push(toRun(style, typed[start]!, typed[at]! + 1));
      start = at + 1;
    }
  }
  return { string, styles: { styleEntry } };
}
