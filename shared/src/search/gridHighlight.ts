import { escapeLiteral } from '../text/patterns';
import { type NormalizingOptions, normalizeAndStripOfNonAlphaNumericCharacters } from '../text/searchText';
import { cutMarkup } from '../text/tags';
import { normalizeSearchableFields } from './searchKeys';
import { getSearchTerms, type SearchTermOptions } from './searchTerms';

/** What stands around a marked term in the cells of a reference list. */
export const highlightStart = '<span class="rf-grid-highlight">';
export const highlightEnd = '</span>';

const mark = (term: string) => highlightStart + term.replaceAll('</', '') + highlightEnd;

const characterReference = '&#?\\w+;';

/** Marks what the pattern finds in an HTML text. Its tags and character references stay as they are. */
export function replaceOutsideTags(html: string, pattern: RegExp): string {
  const termOrReference = new RegExp(`${pattern.source}|(?<reference>${characterReference})`, pattern.flags);
  const markTerm = (found: string, ...rest: unknown[]) =>
    (rest.at(-1) as { reference?: string }).reference ? found : mark(found);
  return cutMarkup(html)
    .map((piece) => (piece.tag ? piece.text : piece.text.replace(termOrReference, markTerm)))
    .join('');
}

/** Signs that HTML may write as references. */
const signSources = new Map([
  ['&', `(?:&amp;|(?!${characterReference})&)`],
  ['<', '(?:<|&lt;)'],
  ['>', '(?:>|&gt;)'],
]);

/** A short word is found as a word only, a longer one also inside others. */
function termPattern(term: string): RegExp {
  const source = escapeLiteral(term).replace(/[&<>]/g, (sign) => signSources.get(sign)!);
  return new RegExp(/^\w{1,2}$/.test(term) ? `\\b${source}\\b` : source, 'gi');
}

/** Marks the words of a search in an HTML text. */
export function renderHighlight<T extends string | null | undefined>(
  html: T,
  options?: SearchTermOptions | null,
): T {
  if (!html || !options?.searchTerms) return html;
  return getSearchTerms(options).map(termPattern).reduce<string>(replaceOutsideTags, html) as T;
}

const keepSigns: NormalizingOptions = { removeNonAlphaNumericCharacters: false };

/**
 * Marks what a pattern finds in a text without accents. The pattern has the form of the one below. Accents stay, unless
 * the text has another length without them.
 */
export function matchHighlight(text: string, pattern: RegExp): string {
  const plain = normalizeAndStripOfNonAlphaNumericCharacters(text, keepSigns);
  const shown = plain.length === text.length ? text : plain;
  let marked = '';
  let from = 0;
  for (const { index, 2: before = '', 4: term } of plain.matchAll(pattern)) {
    if (!term) continue;
    const start = index + before.length;
    const end = start + term.length;
    marked += shown.slice(from, start) + highlightStart + shown.slice(start, end) + highlightEnd;
    from = end;
  }
  return marked + shown.slice(from);
}

/** One term of a full-text search. */
export interface HighlightTerm {
  text: string;
  /** Its words follow one another. */
  isPhrase?: boolean;
  /** It is a whole word, not the beginning of one. */
  isFullMatch?: boolean;
}

const separator = '[^\\p{L}\\p{N}\\p{Co}]';

/** The source of a pattern for words that follow one another, whatever signs stand between them. */
const phraseSource = (text: string) =>
  text
    .split(new RegExp(`${separator}+`, 'u'))
    .filter(Boolean)
    .join(`${separator}+`);

const longestFirst = (sources: readonly string[]) =>
  sources.filter(Boolean).sort((a, b) => b.length - a.length);

function termSource({ text, isPhrase }: HighlightTerm): string {
  const plain = normalizeSearchableFields(text, { stripOfNonLetterAndNumericCharacters: false });
  return isPhrase ? phraseSource(plain) : longestFirst(plain.split(/\s+/).map(phraseSource)).join('|');
}

/** The pattern for the terms of a full-text search: group 2 is what stands before a match, group 4 the term. */
export function generateSQLiteFTS5ResultsHighlightRegex(terms: readonly HighlightTerm[]): RegExp {
  const sources = (isFullMatch: boolean) =>
    terms
      .filter((term) => Boolean(term.isFullMatch) === isFullMatch)
      .map(termSource)
      .filter(Boolean);
  const whole = sources(true);
  const alternatives = longestFirst(sources(false));
  if (whole.length > 0) alternatives.push(`(?:${whole.join('|')})(?=${separator}|$)`);
  if (alternatives.length === 0) return /(?!)/giu;
  return new RegExp(`((${separator}|^)((${alternatives.join('|')})))`, 'giu');
}
