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
  #entries: Map<string, CatalogueEntry> | undefined;
  #newestFirst: CatalogueEntry[] | undefined;

  constructor(database: Database) {
    this.#database = database;
  }

  newestFirst(): readonly CatalogueEntry[] {
    this.#entries ??= this.#load();
    this.#newestFirst ??= [...this.#entries.values()].sort((a, b) => b.created - a.created);
    return this.#newestFirst;
  }

  put({ json: _, ...entry }: Row<'Library'>): void {
    this.#entries?.set(entry._id, entry);
    this.#newestFirst = undefined;
  }

  delete(id: string): void {
    this.#entries?.delete(id);
    this.#newestFirst = undefined;
  }

  /** The next search reads the database again. */
  forget(): void {
    this.#entries = undefined;
    this.#newestFirst = undefined;
  }

  #load(): Map<string, CatalogueEntry> {
    return new Map(this.#database.selectColumns('Library').map((entry) => [entry._id, entry]));
  }
}
