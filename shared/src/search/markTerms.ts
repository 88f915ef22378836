import { removeQuotationMarksAndPunctation } from '../text/cleaning';
import { foldingTable } from '../text/folding';
import { cutMarkup, type TagTest } from '../text/tags';

export interface SearchTermOptions {
  /** The words of a search, separated by blanks. */
  searchTerms?: string;
  /** Words of one or two characters count too. */
  allowShortStrings?: boolean;
}

/** The words of a search that are marked, the longest first, so that shorter ones may stand inside them. */
export function getSearchTerms(
  { searchTerms = '', allowShortStrings = false }: SearchTermOptions,
  strip: (term: string) => string = removeQuotationMarksAndPunctation,
): string[] {
  const terms = searchTerms
    .split(/\s+/)
    .filter((term) => allowShortStrings || term.length > 2)
    .map((term) => strip(term))
    .filter(Boolean);
  return [...new Set(terms.sort((a, b) => b.length - a.length))];
}

export interface MarkingOptions {
  /** The tags that count; the others are text. All unless given. */
  isTag?: TagTest;
  /** Letters are compared in their plain form: "muller" finds "Müller". The pattern is written so. */
  folds?: boolean;
  /** Inside a word only capitals count: "rna" finds a part of "mRNA", "work" none of "network". */
  wordStarts?: boolean;
}

/** A text with its letters in plain form, and the place of each in the text itself. */
function foldLetters(text: string): { folded: string; places?: number[] } {
  const table = foldingTable();
  let folded = '';
  let places: number[] | undefined;
  for (let place = 0; place < text.length; place++) {
    const letters = text[place]! > '~' ? (table.get(text[place]!) ?? text[place]!) : text[place]!;
    // As long as every letter gives one, the places are the same.
    if (letters.length > 1) places ??= Array.from({ length: folded.length }, (_, at) => at);
    for (const _ of letters) places?.push(place);
    folded += letters;
  }
  return { folded, places };
}

function markText(
  text: string,
  pattern: RegExp,
  mark: (match: string) => string,
  { folds = false, wordStarts = false }: MarkingOptions,
): string {
  const { folded, places } = folds && /[^\0-~]/.test(text) ? foldLetters(text) : { folded: text };
  let marked = '';
  let from = 0;
  for (const { 0: found, index } of folded.matchAll(pattern)) {
    const last = index + found.length - 1;
    const start = places?.[index] ?? index;
    const end = (places?.[last] ?? last) + 1;
    if (start < from || end <= start) continue;
    const match = text.slice(start, end);
    const isInside = wordStarts && start > 0 && /\w/.test(text[start - 1]!);
    if (isInside && match !== match.toUpperCase()) continue;
    marked += text.slice(from, start) + mark(match);
    from = end;
  }
  return marked + text.slice(from);
}

/** Marks what the pattern, which needs the flag g, finds in a text with markup. Its tags stay as they are. */
export const markOutsideTags = (
  html: string,
  pattern: RegExp,
  mark: (match: string) => string,
  options: MarkingOptions = {},
): string =>
  cutMarkup(html, options.isTag)
    .map((piece) => (piece.tag ? piece.text : markText(piece.text, pattern, mark, options)))
    .join('');
