import { type RawEntry, textOf } from './rawEntry';

/** The fields that an entry inherits from its parent, such as a chapter from its book. */
const inherited = [
  ...[
    'author',
    'editor',
    'publisher',
    'address',
    'location',
    'series',
    'volume',
    'number',
    'edition',
    'isbn',
  ],
  ...['organization', 'eventtitle', 'eventdate', 'venue'],
];
const dateFields = ['year', 'month', 'date'];

function inherit(entry: RawEntry, parent: RawEntry): void {
  const hasDate = textOf(entry, 'year') || textOf(entry, 'date');
  for (const field of hasDate ? inherited : [...inherited, ...dateFields]) entry[field] ||= parent[field];
  if (entry.booktitle) return;
  entry.booktitle = textOf(parent, 'title') || parent.booktitle;
  entry.booksubtitle = parent.subtitle;
}

/** Fills in the fields that entries leave out because their parent, the entry in their `crossref`, has them. */
export function followCrossReferences(entries: readonly RawEntry[]): void {
  const referring = entries.filter((entry) => textOf(entry, 'crossref'));
  if (referring.length === 0) return;
  const byKey = new Map(entries.map((entry) => [entry.citekey?.toLowerCase(), entry]));
  const visited = new Set<RawEntry>();
  for (const entry of referring) {
    // A parent inherits its own fields first, wherever it is in the file.
    const line: RawEntry[] = [];
    for (let next: RawEntry | undefined = entry; next && !visited.has(next); ) {
      visited.add(next);
      line.push(next);
      next = byKey.get(textOf(next, 'crossref').trim().toLowerCase());
    }
    for (const one of line.reverse()) {
      const parent = byKey.get(textOf(one, 'crossref').trim().toLowerCase());
      if (parent && parent !== one) inherit(one, parent);
    }
  }
}
