import type { AuthorName } from '@reflorium/shared';
import { autoClean, getRegExp, isEtAl } from '../authors';
import { isCollectiveName } from './organisations';
import { type NameOptions, parseAuthor } from './parseAuthor';

export interface NameListOptions extends NameOptions {
  /** Text that separates the names; "," unless given. */
  delimiter?: string;
  /** With the delimiter ",": it also separates family and given names. */
  commasWithinNames?: boolean;
  /** Guess the delimiter and the form of each name. */
  auto?: boolean;
}

/** The form of a name by its tokens: I for initials, L for a capitalised word, N for any other. */
const nameClasses = {
  I: /^I+$/,
  L: /^N{0,2}L$/,
  D: /^(?:L{2,4}|L{1,2}N{1,2}L)$/,
  B: /^I{1,4}N{0,2}L+$/,
  A: /^N{0,2}L+,?I{1,4}$/,
  E: /^LI{1,4}N{0,2}L+$/,
  F: /^L,(?:L{1,4}|L{1,2}I{1,2})$/,
};

export type NameClass = keyof typeof nameClasses | 'C' | 'N';

function tokenLetter(token: string): string {
  if (token === ',') return ',';
  if (/^[.\-:;'"]+$/.test(token)) return '';
  if (/^I{2,3}$|^IV$/.test(token)) return 'L';
  if (getRegExp('^(?:-?[__universalUC__]{1,3}\\.?|(?:Kh|Ye|Sh)\\.)$').test(token)) return 'I';
  return getRegExp('^[__universalUC__]\\S*[__universalLC__]').test(token) ? 'L' : 'N';
}

const tokensOf = (text: string) =>
  text.replaceAll('.', '. ').replaceAll(',', ' , ').trim().split(/\s+/).map(tokenLetter).join('');

/** What a text looks like: "C" is an organisation, "N" no name at all. */
export function authorStringClassification(text: string): NameClass {
  if (/^The\s/.test(text) || isCollectiveName(text)) return 'C';
  const tokens = tokensOf(text);
  const found = Object.entries(nameClasses).find(([, form]) => form.test(tokens));
  return (found?.[0] as NameClass | undefined) ?? 'N';
}

/** The pieces between delimiters; what stands in braces stays whole. */
function splitNames(text: string, delimiter: string): string[] {
  const held = text.replace(/\{[^{}]*\}/g, (name) => name.replaceAll(delimiter, '\0'));
  return held.split(delimiter).map((piece) => piece.replaceAll('\0', delimiter));
}

/** "Doe K et al." are two entries of the list. */
function splitEtAl(piece: string): string[] {
  const found = /^(.*\S)\s+(et\.?\s?al\.?)\s*$/i.exec(piece);
  return found ? [found[1]!, found[2]!] : [piece];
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
  const names = delimiter === ',' && commasWithinNames ? joinPairs(pieces) : pieces;
  return names.flatMap(splitEtAl).map((name) => parseAuthor(name, options));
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

/** Family name, comma, given names. */
const isReversed = (text: string) =>
  countOf(text, ',') === 1 && ['A', 'F'].includes(authorStringClassification(text));

/** The same with several words or particles before the comma: certain only where commas separate no names. */
const isReversedWithin = (text: string) => /^N{0,2}L{1,3},[LNI]{1,5}$/.test(tokensOf(text));

const readReversed = (name: string) => parseAuthor(name, { familyNameFirst: true });

function guessNames(text: string): AuthorName[] {
  const andSeparated = text.split(/ (?:and|&) /);
  if (!text.includes(';') && andSeparated.every(isReversed)) return andSeparated.map(readReversed);

  const delimiter = guessDelimiter(text);
  const pieces = splitNames(text, delimiter)
    .flatMap((piece) => piece.split(/ (?:and|&) /))
    .flatMap(splitEtAl)
    .filter((piece) => getRegExp('[__universalUC____universalLC__]').test(piece))
    .map((piece) => ({ text: piece.trim(), form: authorStringClassification(piece.trim()) }));

  const names: AuthorName[] = [];
  for (let place = 0; place < pieces.length; place++) {
    const piece = pieces[place]!;
    const next = pieces[place + 1];
    if (isEtAl(piece.text)) names.push(parseAuthor(piece.text));
    else if (piece.form === 'C') names.push({ collective: piece.text });
    else if ('BDE'.includes(piece.form)) names.push(parseAuthor(piece.text, { familyNameFirst: false }));
    else if ('AF'.includes(piece.form)) names.push(readReversed(piece.text));
    else if (delimiter !== ',' && isReversedWithin(piece.text)) names.push(readReversed(piece.text));
    else if (next && ['IL', 'LI'].includes(piece.form + next.form)) {
      const [last, first] = piece.form === 'L' ? [piece, next] : [next, piece];
      const name: AuthorName = { last: last.text, first: first.text };
      autoClean(name);
      names.push(name);
      place++;
    }
  }
  return names;
}

/** Two or three names written as one word, such as JohnSmith. */
export function isConcatenatedAuthor(text: string): { flag: boolean; parts: string[] } {
  const word = '[__universalUC__][__universalLC__]+';
  const flag = getRegExp(`^(?:${word}){2,3}$`).test(text);
  return { flag, parts: flag ? [...text.matchAll(getRegExp(word, 'g'))].map(([part]) => part) : [] };
}
