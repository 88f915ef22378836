import type { Database } from './database';
import { HeadingIndex } from './headingIndex';
import { getSearchWords } from './keywordIndex';
import type { Row } from './schema';
import { TextMarks } from './textMarks';

/** All that filters and searches look at: the columns of a reference without its record. */
export type CatalogueEntry = Omit<Row<'Library'>, 'json'>;

/**
 * The columns of all references, kept in memory from the first search on: the database would take longer to hand them
 * out than a search may last. Each reference has a place here, which it keeps.
 */
export class Catalogue {
  readonly #database: Database;
  readonly #places = new Map<string, number>();
  readonly #entries: (CatalogueEntry | undefined)[] = [];
  readonly #free: number[] = [];
  /** Of those that came within one tick of the clock, as from a file, the last one counts as the newest. */
  #oldestFirst: number[] = [];
  #isInOrder = true;
  readonly #headings = new HeadingIndex();
  readonly #marks = new TextMarks();
  /** What was known before the table was read anew, and has not been met again. */
  #unseen = new Set<string>();
  /** How far the table has been read. */
  #readTo = 0;
  #isComplete = false;

  constructor(database: Database) {
    this.#database = database;
  }

  /** Reads so many rows further. Whether there is more to read. */
  read(count: number): boolean {
    if (this.#isComplete) return false;
    const from = this.#readTo;
    this.#readTo += count;
    const rows = this.#database.selectColumns('Library', 'rowid > ? AND rowid <= ?', from, this.#readTo);
    for (const entry of rows) {
      this.#set(entry);
      this.#unseen.delete(entry._id);
    }
    const [last] = this.#database.query('SELECT max(rowid) FROM Library')[0] ?? [];
    this.#isComplete = this.#readTo >= Number(last);
    if (this.#isComplete) for (const id of this.#unseen) this.delete(id);
    // Damage may hide a part of the table without an error. The count comes from its index.
    if (this.#isComplete && this.#places.size !== this.#database.count('Library')) this.#database.check();
    return !this.#isComplete;
  }

  /** Reads all that is still missing. */
  complete(): void {
    this.read(Number.MAX_SAFE_INTEGER - this.#readTo);
  }

  *newestFirst(): Iterable<CatalogueEntry> {
    const places = this.#inOrder();
    for (let at = places.length - 1; at >= 0; at--) yield this.#entryAt(places[at]);
  }

  /**
   * The references that hold every word of a search, if only as a part of another word: those first that are most likely
   * meant, and the newest among equals.
   */
  *search(text: string): Iterable<CatalogueEntry> {
    const words = getSearchWords(text);
    const marked = this.#marks.find(words);
    const ranks = this.#headings.rank(text);
    const places = this.#inOrder();
    const ranked: number[][] = [];
    for (let at = places.length - 1; at >= 0; at--) {
      const place = places[at] as number;
      if (((marked[place >>> 5] as number) & (1 << (place & 31))) === 0) continue;
      const group = ranked[ranks[place] as number];
      if (group) group.push(place);
      else ranked[ranks[place] as number] = [place];
    }
    for (const group of ranked) {
      for (const place of group ?? []) {
        const entry = this.#entryAt(place);
        if (words.every((word) => entry.__index.includes(word))) yield entry;
      }
    }
  }

  put({ json: _, ...entry }: Row<'Library'>): void {
    // What has not been read yet is read as it is then.
    if (this.#isComplete || this.#places.has(entry._id)) this.#set(entry);
  }

  delete(id: string): void {
    const place = this.#places.get(id);
    if (place === undefined) return;
    this.#places.delete(id);
    this.#entries[place] = undefined;
    this.#isInOrder = false;
  }

  /** The next search reads the database again. What is found unchanged there costs little then. */
  forget(): void {
    this.#unseen = new Set(this.#places.keys());
    this.#readTo = 0;
    this.#isComplete = false;
  }

  #entryAt = (place: number | undefined) => this.#entries[place ?? -1] as CatalogueEntry;

  #set(entry: CatalogueEntry): void {
    const known = this.#places.get(entry._id);
    const place = known ?? this.#free.pop() ?? this.#entries.length;
    const before = this.#entries[place];
    this.#entries[place] = entry;
    if (before?.__index !== entry.__index) {
      this.#headings.set(place, entry.__index.slice(0, Math.max(0, entry.__index.indexOf('\n'))));
      this.#marks.set(place, entry.__index);
    }
    if (before) this.#isInOrder &&= before.created === entry.created;
    else {
      const newest = this.#entries[this.#oldestFirst.at(-1) ?? -1];
      this.#isInOrder &&= !newest || newest.created <= entry.created;
      this.#places.set(entry._id, place);
      this.#oldestFirst.push(place);
    }
  }

  #inOrder(): readonly number[] {
    if (this.#isInOrder) return this.#oldestFirst;
    const isTaken = (place: number) => this.#entries[place] !== undefined;
    for (const place of this.#oldestFirst) if (!isTaken(place)) this.#free.push(place);
    this.#oldestFirst = this.#oldestFirst
      .filter(isTaken)
      .sort((a, b) => this.#entryAt(a).created - this.#entryAt(b).created);
    this.#isInOrder = true;
    return this.#oldestFirst;
  }
}
