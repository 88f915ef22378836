import type { AuthorName } from '@reflorium/shared';
import { autoClean, getRegExp, isEtAl } from '../authors';
import { authorStringClassification, isReversed, looksLikeFamilyName, type NameClass } from './nameClass';
import { isCollectiveName } from './organisations';
import { parseAuthor } from './parseAuthor';
import { followsFullName, joinCutOff, splitEtAl, splitNames } from './splitNames';

interface Piece {
  text: string;
  form: NameClass;
}

const countOf = (text: string, character: string) => text.split(character).length - 1;

/** The most frequent of the usual delimiters; half as many semicolons as commas are enough. */
function guessDelimiter(text: string): string {
  const counts = [';', ',', ':'].map((delimiter) => ({ delimiter, count: countOf(text, delimiter) }));
  const [first, second] = counts.toSorted((a, b) => b.count - a.count);
  const isWithinNames =
    first!.delimiter === ',' && second!.delimiter === ';' && second!.count >= first!.count / 2;
  return isWithinNames ? ';' : first!.delimiter;
}

const splitAtAnd = (text: string) => text.split(/ (?:and|&) /);

const readReversed = (name: string) => parseAuthor(name, { familyNameFirst: true });

/** Family name and initials that the delimiter tore apart: "Press, W. H., García Márquez, G." */
function joinTorn(piece: Piece, next: Piece | undefined): AuthorName | undefined {
  if (piece.form === 'I' && next?.form === 'L') return { last: next.text, first: piece.text };
  if (next?.form !== 'I') return undefined;
  const isFamilyName = looksLikeFamilyName(piece.text) && !isCollectiveName(`${piece.text}, ${next.text}`);
  return isFamilyName ? { last: piece.text, first: next.text } : undefined;
}

/** A piece that is a whole name, or undefined where it is none. */
function readPiece({ text, form }: Piece, delimiter: string): AuthorName | undefined {
  if (isEtAl(text)) return parseAuthor(text);
  if (form === 'C') return { collective: text };
  if ('BDE'.includes(form)) return parseAuthor(text, { familyNameFirst: false });
  return form === 'A' || isReversed(text, delimiter === ',') ? readReversed(text) : undefined;
}

/** Reads the names that a text of unknown form holds. What looks like no name is left out. */
export function guessNames(text: string): AuthorName[] {
  const wholes = splitAtAnd(text);
  if (!text.includes(';') && wholes.every((whole) => isReversed(whole))) return wholes.map(readReversed);

  const delimiter = guessDelimiter(text);
  const pieces = joinCutOff(splitNames(text, delimiter), followsFullName)
    .flatMap(splitAtAnd)
    .flatMap(splitEtAl)
    .filter((piece) => getRegExp('[__universalUC____universalLC__]').test(piece))
    .map((piece): Piece => ({ text: piece.trim(), form: authorStringClassification(piece.trim()) }));

  const names: AuthorName[] = [];
  for (let place = 0; place < pieces.length; place++) {
    const torn = joinTorn(pieces[place]!, pieces[place + 1]);
    if (torn) {
      autoClean(torn);
      place++;
    }
    const name = torn ?? readPiece(pieces[place]!, delimiter);
    if (name) names.push(name);
  }
  return names;
}
