import type { AuthorName } from '@reflorium/shared';
import { autoClean, isEtAl } from '../authors';
import {
  authorStringClassification,
  isOneWordName,
  isReversed,
  looksLikeFamilyName,
  type NameClass,
} from './nameClass';
import { isCollectiveName } from './organisations';
import { parseAuthor, parseFullName } from './parseAuthor';
import { followsFullName, joinCutOff, joinPairs, splitEtAl, splitNames } from './splitNames';
import { beginsWithGivenName } from './words';

interface Piece {
  text: string;
  form: NameClass;
}

const countOf = (text: string, character: string) => text.split(character).length - 1;

/** Some lists have colons between names. */
const guessDelimiter = (text: string) => (countOf(text, ':') > countOf(text, ',') ? ':' : ',');

const splitAtAnd = (text: string) => text.split(/ (?:and|&) |^(?:and|&) /).filter(Boolean);

function cleaned(name: AuthorName): AuthorName {
  autoClean(name);
  return name;
}

const readReversed = (name: string) => parseAuthor(name, { familyNameFirst: true });

/** Family name and initials that the delimiter tore apart: "Press, W. H., García Márquez, G." */
function joinTorn(piece: Piece, next: Piece | undefined): AuthorName | undefined {
  if (piece.form === 'I' && next?.form === 'L') return { last: next.text, first: piece.text };
  if (next?.form !== 'I') return undefined;
  const isFamilyName = looksLikeFamilyName(piece.text) && !isCollectiveName(`${piece.text}, ${next.text}`);
  return isFamilyName ? { last: piece.text, first: next.text } : undefined;
}

/** A piece that is a whole name, or undefined where it is none. */
function readPiece({ text, form }: Piece): AuthorName | undefined {
  if (isEtAl(text)) return parseAuthor(text);
  // WHO may stand alone, J. R. may not.
  if (form === 'C' || isOneWordName(text) || /^\p{Lu}{3,}$/u.test(text)) return { collective: text };
  if ('BDE'.includes(form)) return parseFullName(text);
  return form === 'A' ? readReversed(text) : undefined;
}

/** "Smith, John, Doe, Jane A.": a given name alone stands in every second place, but not in all others too. */
function arePairs(pieces: readonly string[]): boolean {
  const isGiven = (piece: string) => beginsWithGivenName(piece) && /^\S+(?: \p{Lu}\.?)*$/u.test(piece.trim());
  const [firsts, seconds] = [0, 1].map((start) => pieces.filter((_, place) => place % 2 === start)) as [
    string[],
    string[],
  ];
  return (
    firsts.length > 1 && firsts.length === seconds.length && seconds.every(isGiven) && !firsts.every(isGiven)
  );
}

/** Reads names between commas. What looks like no name is left out. */
function readList(text: string): AuthorName[] {
  const whole = joinCutOff(splitNames(text, guessDelimiter(text)), followsFullName);
  if (arePairs(whole)) return joinPairs(whole).map(readReversed);
  const pieces = whole
    .flatMap(splitAtAnd)
    .flatMap(splitEtAl)
    .filter((piece) => /\p{L}/u.test(piece))
    .map((piece): Piece => ({ text: piece.trim(), form: authorStringClassification(piece.trim()) }));

  const names: AuthorName[] = [];
  for (let place = 0; place < pieces.length; place++) {
    const torn = joinTorn(pieces[place]!, pieces[place + 1]);
    if (torn) place++;
    const name = torn ? cleaned(torn) : readPiece(pieces[place]!);
    if (name) names.push(name);
  }
  return names;
}

/**
 * "Smith, Jones and Brown": only the "and" tells that these are persons. A family name alone may be any word of a page,
 * and so may words between commas.
 */
function readFamilyNames(wholes: readonly string[]): AuthorName[] | undefined {
  const [before = '', last] = wholes;
  if (!last || wholes.length > 2) return undefined;
  const pieces = [...before.split(',').filter((piece) => piece.trim()), last];
  const areNames = pieces.every((piece) => authorStringClassification(piece) === 'L');
  return areNames ? pieces.map((last) => cleaned({ last })) : undefined;
}

/** Reads a text in which "and" may stand between names: "Smith, John and García Márquez, Gabriel". */
function readNames(text: string): AuthorName[] {
  const wholes = splitAtAnd(text).map((whole) => whole.trim());
  // Procter & Gamble
  const familyNames = isCollectiveName(text) ? undefined : readFamilyNames(wholes);
  if (familyNames) return familyNames;
  const hasFamilyName = wholes.some((whole) => authorStringClassification(whole) === 'L');
  if (hasFamilyName || !wholes.some(isReversed)) return readList(text);
  return wholes.flatMap((whole) => (isReversed(whole) ? readReversed(whole) : readList(whole)));
}

/** Reads the names that a text of unknown form holds. Where there are semicolons, a comma may stand inside a name. */
export const guessNames = (text: string): AuthorName[] => splitNames(text, ';').flatMap(readNames);
