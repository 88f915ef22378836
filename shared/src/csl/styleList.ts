import { escapeRegex, matchInOrder } from '../text/patterns';
import { listFollowers, type StyleFollowers } from './followers';
import { convertNewStyleFile } from './styleIds';
import { lengthenStyleTitle } from './styleTitles';

/** A citation style in the lists of the program and the service. */
export interface StyleListEntry {
  _id: string;
  title: string;
  filename: string;
  /** 1 for a style that the user made. */
  is_custom_style?: number;
}

/** What the service and the program's files hold as a list. */
export interface StyleList {
  /** When the list was made. */
  timestamp: number;
  /** The first element holds the entries. */
  styles: StyleListEntry[][];
  /** More styles, in a small form. */
  followers?: StyleFollowers;
}

/** An entry as the user searches it. */
export interface SearchStyleEntry {
  _id: string;
  filename: string;
  isUserStyle: boolean;
  searchString: string;
  title: string;
}

export const TOP_STYLES = [
  'rf-apa7',
  'rf-chicago-author-date',
  'rf-harvard-cite-them-right',
  'rf-mla9',
  'nature',
  'plos',
];

export const OTHER_POPULAR_STYLES = [
  'rf-vancouver',
  'rf-ieee',
  'rf-chicago-fullnote-bibliography',
  'university-of-york-harvard',
  'harvard-university-for-the-creative-arts',
  'american-medical-association',
  'harvard-leeds-beckett-university',
  'sage-harvard',
  'cell',
  'science',
  'jama',
  'pnas',
  'the-new-england-journal-of-medicine',
  'national-library-of-medicine-grant-proposals',
];

/** Versions of our own take the place of these. */
export const REPLACED_STYLES = [
  'modern-language-association-7th-edition',
  'apa',
  'apa-6th-edition',
  'chicago-author-date',
  'chicago-fullnote-bibliography',
  'harvard1',
  'ieee',
  'vancouver',
  'harvard-cite-them-right',
];

export const isUserStyleListItem = (entry: { is_custom_style?: number }): boolean =>
  entry.is_custom_style === 1;

/** Compares two places in a list, where -1 stands for none and comes last. */
export function sortByIndex(one: number, other: number): number {
  if (one === -1 || other === -1) return Number(one === -1) - Number(other === -1);
  return one - other;
}

/** The styles most used first, then those of the user. */
export function sortStyles<Entry extends StyleListEntry>(entries: readonly Entry[]): Entry[] {
  const user = entries.filter(isUserStyleListItem);
  const common = entries.filter(
    (entry) => !isUserStyleListItem(entry) && !REPLACED_STYLES.includes(entry._id),
  );
  const ranked = (ids: readonly string[]) =>
    common
      .filter(({ _id }) => ids.includes(_id))
      .sort((one, other) => sortByIndex(ids.indexOf(one._id), ids.indexOf(other._id)));
  const rest = common.filter(({ _id }) => !TOP_STYLES.includes(_id) && !OTHER_POPULAR_STYLES.includes(_id));
  return [...ranked(TOP_STYLES), ...user, ...ranked(OTHER_POPULAR_STYLES), ...rest];
}

/** A title's words and their first letters: "the new england journal of medicine nejm". */
export function getStyleSearchString(title: string): string {
  const words = title.toLowerCase();
  const acronym = words
    .replace(/(^|\s)(?:of|in|de|the|and|&|la|le)(?=\s|$)/g, ' ')
    .split(' ')
    .map((word) => [...word][0] ?? '')
    .join('');
  return `${words} ${acronym}`;
}

/** All styles of a list. Those in small form take the places that their titles give them; an entry goes before them. */
export function listStyles({ styles: [entries = []], followers = {} }: StyleList): StyleListEntry[] {
  const ids = new Set(entries.map(({ _id }) => _id));
  const { compare } = new Intl.Collator('en');
  const more = listFollowers(followers)
    .filter(({ _id }) => !ids.has(_id))
    .sort((one, other) => compare(one.title, other.title));
  let next = 0;
  const merged = entries.flatMap((entry) => {
    const start = next;
    while (next < more.length && compare(more[next]!.title, entry.title) < 0) next++;
    return [...more.slice(start, next), entry];
  });
  return [...merged, ...more.slice(next)];
}

/** The entries of the style lists in order of display. */
export const prepareSearchStyleList = (entries: readonly StyleListEntry[]): SearchStyleEntry[] =>
  sortStyles(entries).map((entry) => ({
    _id: entry._id,
    filename: convertNewStyleFile(entry.filename),
    isUserStyle: isUserStyleListItem(entry),
    searchString: getStyleSearchString(entry.title),
    title: entry.title,
  }));

/** Patterns know the bounds of English words only; a blank parts the words of every language. */
const gap = /\b|\s/g;

/**
 * The styles with the words that the user typed, in their order and parted from each other. A full stop stands for any
 * character: "am. j. med" finds the American Journal of Medicine. They may also be of the title's longer form. One of just
 * this title comes first.
 */
export function searchStyleList<Entry extends Pick<SearchStyleEntry, 'searchString' | 'title'>>(
  entries: readonly Entry[],
  query: string,
): readonly Entry[] {
  if (!query) return entries;
  const wanted = query.trim().toLowerCase();
  const words = wanted.split(/\s+/).map((word) => new RegExp(escapeRegex(word), 'g'));
  const patterns = words.flatMap((word, at) => (at === 0 ? [word] : [gap, word]));
  const found = entries.filter(({ searchString, title }) => {
    if (matchInOrder(searchString, patterns)) return true;
    const longer = lengthenStyleTitle(title);
    return longer !== title && matchInOrder(longer.toLowerCase(), patterns);
  });
  const isExact = ({ title }: Entry) => title.toLowerCase() === wanted;
  return [...found.filter(isExact), ...found.filter((entry) => !isExact(entry))];
}
