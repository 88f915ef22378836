import { isEtAl } from '../authors';

/** The pieces between delimiters; what stands in braces stays whole. */
export function splitNames(text: string, delimiter: string): string[] {
  const held = text.replace(/\{[^{}]*\}/g, (name) => name.replaceAll(delimiter, '\0'));
  return held.split(delimiter).map((piece) => piece.replaceAll('\0', delimiter));
}

export const suffixPiece = /^\s*(?:[JS]r\.?|I{2,3}|IV)\s*$/;
const degreePiece = /^\s*(?:Ph\.? ?D\.?|M\.?D\.?)\s*$/;

/** Suffixes and degrees that a comma cut off go back to their names: "Joan Smith, Jr., Kim Doe, MD". */
export function joinCutOff(
  pieces: readonly string[],
  isCutOff: (piece: string, before: string) => boolean,
): string[] {
  const joined: string[] = [];
  for (const piece of pieces) {
    const before = joined.at(-1);
    const glue = degreePiece.test(piece) ? ', ' : ' ';
    if (before && isCutOff(piece, before)) joined[joined.length - 1] = before + glue + piece.trim();
    else joined.push(piece);
  }
  return joined;
}

export const followsFullName = (piece: string, before: string) =>
  (suffixPiece.test(piece) || degreePiece.test(piece)) && /\p{Ll}/u.test(before) && /\S\s+\S/.test(before);

/** "Doe K et al." are two entries of the list. */
export function splitEtAl(piece: string): string[] {
  const found = /^(.*\S)\s+(et\.?\s?al\.?)\s*$/i.exec(piece);
  return found ? [found[1]!, found[2]!] : [piece];
}

/** Puts family and given names together again after a split at every comma. What stays alone is no name. */
export const joinPairs = (pieces: readonly string[]): string[] =>
  pieces.flatMap((piece, place) => {
    if (place % 2 === 1) return [];
    const next = pieces[place + 1];
    return next === undefined ? (isEtAl(piece) ? piece : []) : `${piece},${next}`;
  });
