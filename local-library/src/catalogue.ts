import type { Database } from './database';
import type { Row } from './schema';

/** All that filters and searches look at: the columns of a reference without its record. */
export type CatalogueEntry = Omit<Row<'Library'>, 'json'>;

/**
 * The columns of all references, kept in memory from the first search on: the database would take longer to hand them
 * out than a search may last.
 */
export class Catalogue {
  readonly #database: Database;
  readonly #entries = new Map<string, CatalogueEntry>();
  /** How far the table has been read. Each of its rows has a place, which it keeps. */
  #readTo = 0;
  #isComplete = false;
  #newestFirst: CatalogueEntry[] | undefined;

  constructor(database: Database) {
    this.#database = database;
  }

  /** Reads so many places further. Whether there is more to read. */
  read(count: number): boolean {
    if (this.#isComplete) return false;
    const from = this.#readTo;
    this.#readTo += count;
    const rows = this.#database.selectColumns('Library', 'rowid > ? AND rowid <= ?', from, this.#readTo);
    for (const entry of rows) this.#entries.set(entry._id, entry);
    const [last] = this.#database.query('SELECT max(rowid) FROM Library')[0] ?? [];
    this.#isComplete = this.#readTo >= Number(last);
    // Damage may hide a part of the table without an error. The count comes from its index.
    if (this.#isComplete && this.#entries.size !== this.#database.count('Library')) this.#database.check();
    return !this.#isComplete;
  }

  newestFirst(): readonly CatalogueEntry[] {
    this.read(Number.MAX_SAFE_INTEGER - this.#readTo);
    // Those that came within one tick of the clock, as from a file, follow each other in the same way.
    this.#newestFirst ??= [...this.#entries.values()].reverse().sort((a, b) => b.created - a.created);
    return this.#newestFirst;
  }

  put({ json: _, ...entry }: Row<'Library'>): void {
    // What has not been read yet is read as it is then.
    if (this.#isComplete || this.#entries.has(entry._id)) this.#entries.set(entry._id, entry);
    this.#newestFirst = undefined;
  }

  delete(id: string): void {
    this.#entries.delete(id);
    this.#newestFirst = undefined;
  }

  /** The next search reads the database again. */
  forget(): void {
    this.#entries.clear();
    this.#readTo = 0;
    this.#isComplete = false;
    this.#newestFirst = undefined;
  }
}
