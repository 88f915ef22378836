import type { AuthorName } from '@reflorium/shared';
import { isEtAl } from '../authors';
import { guessNames } from './guessNames';
import { type NameOptions, parseAuthor } from './parseAuthor';
import { followsFullName, joinCutOff, splitEtAl, splitNames, suffixPiece } from './splitNames';

export interface NameListOptions extends NameOptions {
  /** Text that separates the names; "," unless given. */
  delimiter?: string;
  /** With the delimiter ",": it also separates family and given names. */
  commasWithinNames?: boolean;
  /** Guess the delimiter and the form of each name. */
  auto?: boolean;
}

/** Puts family and given names together again after a split at every comma. What stays alone is no name. */
const joinPairs = (pieces: readonly string[]) =>
  pieces.flatMap((piece, place) => {
    if (place % 2 === 1) return [];
    const next = pieces[place + 1];
    return next === undefined ? (isEtAl(piece) ? piece : []) : `${piece},${next}`;
  });

/** Reads a list of names. */
export function parseAuthorList(text: string, options: NameListOptions = {}): AuthorName[] {
  const list = text.replace(/\s+/g, ' ').replace(/[,;:] ?$/, '');
  if (options.auto) return guessNames(list);
  const { delimiter = ',', commasWithinNames = false } = options;
  const pieces = splitNames(list, delimiter);
  const names =
    delimiter === ',' && commasWithinNames
      ? joinPairs(joinCutOff(pieces, (piece) => suffixPiece.test(piece)))
      : joinCutOff(pieces, followsFullName);
  return names.flatMap(splitEtAl).map((name) => parseAuthor(name, options));
}
