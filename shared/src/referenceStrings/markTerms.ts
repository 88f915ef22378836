import { replaceDiacritics } from '../text/folding';
import { cutMarkup, type TagTest } from '../text/tags';

/** A stretch of a text. Only tags have no letters to compare. */
export interface Piece {
  text: string;
  /** The text with its letters in plain form. */
  folded?: string;
}

export const markStart = '<highlight>';
export const markEnd = '</highlight>';

const shownTags = new Set(['i', 'b', 'sub', 'sup', 'span', 'highlight']);
const isShownTag: TagTest = ({ name }) => shownTags.has(name);

const textPiece = (text: string): Piece => ({ text, folded: replaceDiacritics(text) });

/** Cuts a text into what is shown as markup and the texts between. */
export const cutText = (text: string): Piece[] =>
  cutMarkup(text, isShownTag).map((piece) => (piece.tag ? { text: piece.text } : textPiece(piece.text)));

/** For each letter of the plain form of a text the place that it comes from; "Æ" gives two. */
const getPlaces = (text: string): number[] =>
  text.split('').flatMap((letter, place) => new Array<number>(replaceDiacritics(letter).length).fill(place));

/** Inside a word only capitals count: "rna" is a part of "mRNA", "work" none of "network". */
const counts = (text: string, start: number, match: string) =>
  start === 0 || !/\w/.test(text[start - 1]!) || match === match.toUpperCase();

/** Adds the stretches of a text, the found ones between marks, to a list. */
function markPiece(piece: Piece, pattern: RegExp, pieces: Piece[]): void {
  const { text, folded } = piece;
  if (folded === undefined || folded.search(pattern) < 0) {
    pieces.push(piece);
    return;
  }
  const places = folded.length > text.length ? getPlaces(text) : undefined;
  let from = 0;
  const take = (end: number) => {
    const part = text.slice(from, end);
    if (part) pieces.push(places ? textPiece(part) : { text: part, folded: folded.slice(from, end) });
    from = end;
  };
  for (const { 0: found, index } of folded.matchAll(pattern)) {
    const last = index + found.length - 1;
    const start = places?.[index] ?? index;
    const end = (places?.[last] ?? last) + 1;
    if (start < from || !counts(text, start, text.slice(start, end))) continue;
    take(start);
    pieces.push({ text: markStart });
    take(end);
    pieces.push({ text: markEnd });
  }
  take(text.length);
}

/** Marks what the patterns, which are written in plain letters and need the flag g, find outside tags. */
export function markTerms(text: string, patterns: readonly RegExp[]): Piece[] {
  let pieces = cutText(text);
  for (const pattern of patterns) {
    const marked: Piece[] = [];
    for (const piece of pieces) markPiece(piece, pattern, marked);
    pieces = marked;
  }
  return pieces;
}
