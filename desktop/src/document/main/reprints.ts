import { isYear, splitText } from './compareTokens';
import { joinTokens, type Piece, type Token } from './styledPieces';

/** Users type the year of another edition behind that of a work: "2020/1980", "2020 [1980]". It stands wherever the first one is printed. */
export interface Reprint {
  year: string;
  /** "/1980" */
  text: string;
  typed: number;
}

/** Takes it out of a work, so that this reads as if nothing stood there. */
export function takeReprint(
  old: readonly Token[],
  typed: readonly Token[],
): { typed: readonly Token[]; reprint?: Reprint } {
  const year = old.findLast(({ text }) => isYear(text))?.text;
  const start = typed.findIndex(({ text }) => text === year) + 1;
  const text = /^(?:\/\d{4}|\s?\[\d{4}\])/.exec(joinTokens(typed.slice(start)))?.[0];
  // The program may have written it.
  if (!year || start === 0 || !text || joinTokens(old).includes(year + text)) return { typed };
  return {
    typed: [...typed.slice(0, start), ...typed.slice(start + splitText(text).length)],
    reprint: { year: year.slice(0, 4), text, typed: typed[start]!.at },
  };
}

/** Sets it into the work as it is printed now. */
export function setReprint(pieces: readonly Piece[], { year, text, typed }: Reprint): Piece[] {
  const at = pieces.findLastIndex((piece) => isYear(piece.text) && piece.text.startsWith(year));
  return at < 0 ? [...pieces] : pieces.toSpliced(at + 1, 0, { text, typed });
}
