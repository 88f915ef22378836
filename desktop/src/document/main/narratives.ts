import { isNumber, isWritten, isYear } from './compareTokens';
import { findEnd } from './remarks';
import { joinTokens, type Piece, type Token } from './styledPieces';

/**
 * Users take names out of the brackets: "As Smith and Jones’s (2020, 45) shows" for "(Smith & Jones, 2020)". The names may be others
 * in the next style, and what stands behind them, and the brackets, go with them.
 */
export interface Narrative {
  /** What stands between the names and the year: "’s (" */
  opening: readonly Token[];
  /** ") shows" */
  closing: readonly Token[];
  /** The names are gone: "(2020) shows" */
  isNameless: boolean;
  /** "and", which stands for "&" within a sentence. */
  and?: Token;
}

export const isAnd = (text: string): boolean => /^(?:&|and|und|et|y|e|en|og|och|i)$/.test(text);

/** Where the names of a work end, and where its year begins. */
function findNames(work: readonly Token[]): { end: number; year: number } {
  const year = work.findIndex(({ text }, i) => isYear(text) || (text === 'n.' && work[i + 1]?.text === 'd.'));
  const number = year < 0 ? work.findIndex(({ text }) => isNumber(text)) : year;
  const start = number < 0 ? work.length : number;
  const end = work.slice(0, start).findLastIndex(({ text }) => !/^[\s,:]*$/.test(text)) + 1;
  return { end, year: start };
}

/** Gives what users would have typed into "(Smith & Jones, 2020)" if they had left the names there: "As Smith & Jones, 2020, 45" */
export function takeNarrative(
  old: readonly Token[],
  typed: readonly Token[],
): { typed: readonly Token[]; narrative?: Narrative } {
  const { end, year } = findNames(old);
  const names = old.slice(0, end);
  if (!names.some(({ text }) => isWritten(text))) return { typed };
  const isSame = (a: Token, b?: Token) => a.text === b?.text || (isAnd(a.text) && isAnd(b?.text ?? ''));
  const start = typed.findIndex((_, i) => names.every((name, j) => isSame(name, typed[i + j])));
  const behind = typed.slice(start < 0 ? 0 : start + end);
  // "(2020) shows" has lost its names.
  const isOpen = (start < 0 ? /^\(/ : /^[’']?s?[’']?\s?\(/).test(joinTokens(behind));
  const bracket = behind.findIndex(({ text }) => text === '(');
  const length = isOpen ? findEnd(behind.slice(bracket + 1)) : -1;
  const close = bracket + 1 + length;
  const inner = behind.slice(bracket + 1, close);
  if (length < 0 || (start < 0 && !inner.some(({ text }) => text === old[year]?.text))) return { typed };
  const narrative = {
    opening: behind.slice(0, bracket + 1),
    closing: behind.slice(close),
    isNameless: start < 0,
  };
  if (start < 0) return { typed: inner, narrative };
  const { at } = behind[bracket]!;
  return {
    typed: [
      ...typed.slice(0, start),
      ...names.map((name, i) => ({ ...name, at: typed[start + i]!.at })),
      ...old.slice(end, year).map((sign) => ({ ...sign, at })),
      ...inner,
    ],
    narrative: {
      ...narrative,
      and: typed.slice(start, start + end).findLast(({ text }) => isAnd(text) && text !== '&'),
    },
  };
}

/** Takes the names of a merged work out of the brackets again. `work` is what the program prints. */
export function setNarrative(
  pieces: readonly Piece[],
  work: readonly Token[],
  { opening, closing, and, isNameless }: Narrative,
): Piece[] {
  const toTyped = ({ text, at }: Token): Piece => ({ text, typed: at });
  const { end, year } = findNames(work);
  const [names, signs] = [work.slice(0, end), work.slice(end, year)];
  const isOf = (tokens: readonly Token[], piece: Piece) =>
    'own' in piece && tokens.some(({ at }) => at === piece.own.at);
  const last = pieces.findLastIndex((piece) => isOf(names, piece));
  if (isNameless || last < 0) return [...opening.map(toTyped), ...pieces, ...closing.map(toTyped)];
  const before = pieces
    .slice(0, last + 1)
    .map((piece) => (and && piece.text === '&' && 'own' in piece ? { ...piece, text: and.text } : piece));
  const behind = pieces.slice(last + 1).filter((piece) => !isOf(signs, piece));
  return [...before, ...opening.map(toTyped), ...behind, ...closing.map(toTyped)];
}
