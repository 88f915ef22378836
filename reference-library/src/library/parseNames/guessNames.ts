import type { AuthorName } from '@reflorium/shared';
import { autoClean, isEtAl } from '../authors';
import { authorStringClassification, isReversed, looksLikeFamilyName, type NameClass } from './nameClass';
import { isCollectiveName } from './organisations';
import { parseAuthor } from './parseAuthor';
import { followsFullName, joinCutOff, splitEtAl, splitNames } from './splitNames';

interface Piece {
  text: string;
  form: NameClass;
}

const countOf = (text: string, character: string) => text.split(character).length - 1;

/** In old catalogues colons part names. */
const guessDelimiter = (text: string) => (countOf(text, ':') > countOf(text, ',') ? ':' : ',');

const splitAtAnd = (text: string) => text.split(/ (?:and|&) |^(?:and|&) /).filter(Boolean);

const readReversed = (name: string) => parseAuthor(name, { familyNameFirst: true });

/** Family name and initials that the delimiter tore apart: "Press, W. H., García Márquez, G." */
function joinTorn(piece: Piece, next: Piece | undefined): AuthorName | undefined {
  if (piece.form === 'I' && next?.form === 'L') return { last: next.text, first: piece.text };
  if (next?.form !== 'I') return undefined;
  const isFamilyName = looksLikeFamilyName(piece.text) && !isCollectiveName(`${piece.text}, ${next.text}`);
  return isFamilyName ? { last: piece.text, first: next.text } : undefined;
}

/** Names that are a single word: WHO, and in Chinese, Japanese and Korean those of persons too. */
const isOneWord = /^(?:\p{Lu}{3,}|[\u2e80-\ud7ff]{2,})$/u;

/** A piece that is a whole name, or undefined where it is none. */
function readPiece({ text, form }: Piece): AuthorName | undefined {
  if (isEtAl(text)) return parseAuthor(text);
  if (form === 'C' || isOneWord.test(text)) return { collective: text };
  if ('BDE'.includes(form)) return parseAuthor(text, { familyNameFirst: false });
  return form === 'A' ? readReversed(text) : undefined;
}

/** Reads names between commas. What looks like no name is left out. */
function readList(text: string): AuthorName[] {
  const pieces = joinCutOff(splitNames(text, guessDelimiter(text)), followsFullName)
    .flatMap(splitAtAnd)
    .flatMap(splitEtAl)
    .filter((piece) => /\p{L}/u.test(piece))
    .map((piece): Piece => ({ text: piece.trim(), form: authorStringClassification(piece.trim()) }));

  const names: AuthorName[] = [];
  for (let place = 0; place < pieces.length; place++) {
    const torn = joinTorn(pieces[place]!, pieces[place + 1]);
    if (torn) {
      autoClean(torn);
      place++;
    }
    const name = torn ?? readPiece(pieces[place]!);
    if (name) names.push(name);
  }
  return names;
}

/** Reads a text in which "and" may stand between names: "Smith, John and García Márquez, Gabriel". */
function readNames(text: string): AuthorName[] {
  const wholes = splitAtAnd(text).map((whole) => whole.trim());
  // In "Smith, Jones and Brown" the comma stands between family names.
  const areFamilyNames = wholes.some((whole) => authorStringClassification(whole) === 'L');
  if (areFamilyNames || !wholes.some(isReversed)) return readList(text);
  return wholes.flatMap((whole) => (isReversed(whole) ? readReversed(whole) : readList(whole)));
}

/** Reads the names that a text of unknown form holds. Where there are semicolons, a comma may stand inside a name. */
export const guessNames = (text: string): AuthorName[] => splitNames(text, ';').flatMap(readNames);
