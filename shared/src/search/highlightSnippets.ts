import { normalize } from '../text/cleaning';
import { highlightEnd, highlightStart } from './gridHighlight';

interface Piece {
  start: number;
  end: number;
  /** A marked term, with what is joined to its end. */
  isMarked: boolean;
}

const endOfTerm = new RegExp(`\\s|${highlightStart}|$`, 'g');

/** Cuts a text into its marked terms and what stands between them, which may be empty. */
function cutAtHighlights(text: string): Piece[] {
  const pieces: Piece[] = [];
  let from = 0;
  for (let start = text.indexOf(highlightStart); start >= 0; start = text.indexOf(highlightStart, from)) {
    const close = text.indexOf(highlightEnd, start);
    if (close < 0) break;
    endOfTerm.lastIndex = close + highlightEnd.length;
    const end = endOfTerm.exec(text)!.index;
    pieces.push({ start: from, end: start, isMarked: false }, { start, end, isMarked: true });
    from = end;
  }
  pieces.push({ start: from, end: text.length, isMarked: false });
  return pieces;
}

/** The words of a text; a marked term is one, with what is joined to it. */
function findWords(text: string): Piece[] {
  const words: Piece[] = [];
  for (const piece of cutAtHighlights(text)) {
    const before = words.at(-1);
    if (piece.isMarked) {
      const isJoined = before?.end === piece.start && !before.isMarked;
      words.push(isJoined ? { ...piece, start: words.pop()!.start } : piece);
    } else {
      for (const { 0: word, index } of text.slice(piece.start, piece.end).matchAll(/\S+/g)) {
        const start = piece.start + index;
        words.push({ start, end: start + word.length, isMarked: false });
      }
    }
  }
  return words;
}

const contextOfSnippet = 8;

/** The marked terms of a text, each with up to eight words before and after it; null when there are none. */
export function snippetHighlightRegex(text: string): string[] | null {
  const words = findWords(text);
  const snippets: string[] = [];
  let from = 0;
  for (const [place, { isMarked }] of words.entries()) {
    if (!isMarked || place < from) continue;
    const first = Math.max(from, place - contextOfSnippet);
    const last = Math.min(words.length - 1, place + contextOfSnippet);
    snippets.push(text.slice(words[first]!.start, words[last]!.end));
    from = last + 1;
  }
  return snippets.length > 0 ? snippets : null;
}

/**
 * The same, but terms with few words between them share a snippet. Context is left out where it is longer than two
 * snippets need, and with it words that are too long to be any.
 */
export function snippetHighlightStateMachine(text: string, contextWords = contextOfSnippet): string[] {
  if (!text.includes(highlightStart)) return [];
  const snippets: string[] = [];
  let snippet: string | undefined;
  /** What a new snippet begins with. Without it the next term goes on with the present one. */
  let context: string | undefined = '';
  for (const { start, end, isMarked } of cutAtHighlights(text)) {
    const piece = text.slice(start, end);
    if (isMarked) {
      if (context !== undefined && snippet !== undefined) snippets.push(snippet);
      snippet = (context ?? snippet ?? '') + piece;
      context = '';
      continue;
    }
    const words = piece
      .trim()
      .split(/\s/)
      .filter((word) => word.length < 100);
    if (words.length > (snippet === undefined ? contextWords : 2 * contextWords)) {
      if (snippet !== undefined) snippet += ` ${words.slice(0, contextWords).join(' ')}`;
      const gap = /\s$/.test(piece) ? ' ' : '';
      if (context !== undefined) context += words.slice(-contextWords).join(' ') + gap;
    } else {
      snippet = (snippet ?? '') + piece;
      context = undefined;
    }
  }
  if (snippet !== undefined) snippets.push(snippet);
  return snippets.map(normalize);
}
