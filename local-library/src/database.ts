import type Connection from 'libsql';
import { emptyDamagedFile, isDamage, removeDamagedFile } from './damage';
import { openFile, prepareTables, type Report } from './libraryFile';
import { type Column, columnsOf, keyOf, type Row, type TableName } from './schema';
import { asBytes, DamagedValueError, intoTable, rowFromSql, rowToSql, type SqlValue } from './sqlRows';
import { transaction } from './transaction';

/**
 * Rows in and out of the library's file. Statements are built from the schema's own names alone; every value goes in
 * as a parameter.
 */
export class Database {
  readonly path: string;
  readonly #report: Report;
  readonly #connection: Connection.Database;
  readonly #statements = new Map<string, Connection.Statement>();
  #dataVersion: SqlValue = 0;
  /** How often the file was damaged and saved since it was opened. */
  rescues = 0;
  /** How many references were found when it was saved last. */
  #saved: number | undefined;
  #watchRescues = (_references: number) => {};

  constructor(path: string, report: Report = console.error) {
    this.path = path;
    this.#report = report;
    this.#connection = openFile(path, report);
    try {
      const isRescued = this.withRescue(() => prepareTables(this.#connection, path));
      if (isRescued) this.#tellOfRescue();
    } catch (error) {
      this.#connection.close();
      throw error;
    }
  }

  /** Another one after each change that somebody else makes. */
  get version(): SqlValue {
    return this.#pragma('data_version');
  }

  /** Whether another program has written into the file since this was last asked. */
  hasChangedElsewhere(): boolean {
    const last = this.#dataVersion;
    this.#dataVersion = this.version;
    return this.#dataVersion !== last;
  }

  /** By which rules the references in the file were indexed. */
  get indexVersion(): number {
    return Number(this.#pragma('application_id'));
  }

  set indexVersion(version: number) {
    this.#connection.exec(`PRAGMA application_id = ${Number(version)}`);
  }

  /** Leaves nothing of deleted rows in the files, and gives the space back. */
  eraseDeleted(): void {
    const steps = [
      () => removeDamagedFile(this.path),
      () => this.#connection.exec('VACUUM; PRAGMA wal_checkpoint(TRUNCATE)'),
    ];
    for (const erase of steps) {
      try {
        erase();
      } catch (error) {
        // It takes free space on the disk. The rows are gone in any case.
        this.#report('What was deleted from the library may still lie in its files', error);
      }
    }
  }

  /** Tells how many references were found each time the file had to be saved, also when that was at its opening. */
  watchRescues(tell: (references: number) => void): void {
    this.#watchRescues = tell;
    if (this.#saved !== undefined) tell(this.#saved);
  }

  close(): void {
    try {
      // The last changes lie in a file beside the library's. Whoever copies the library should have them too.
      this.#connection.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    } catch {
      // They stay there, and are read from there.
    }
    this.#statements.clear();
    this.#connection.close();
  }

  /** Everything that the function writes, or nothing of it. */
  transaction<T>(change: () => T): T {
    return this.withRescue(() => transaction(this.#connection, change));
  }

  /**
   * Writes without moving what was written before into the library's own file, which a large write would do at its end.
   * `tidy` does it later. Until then all that is changed has room in memory.
   */
  writeAhead<T>(change: () => T): T {
    this.#connection.exec('PRAGMA wal_autocheckpoint = 0; PRAGMA cache_size = -100000');
    try {
      return change();
    } finally {
      this.#connection.exec('PRAGMA wal_autocheckpoint = 1000; PRAGMA cache_size = -2000');
    }
  }

  tidy(): void {
    this.#connection.exec('PRAGMA wal_checkpoint(PASSIVE)');
  }

  /** Does the work; if the file turns out to be damaged, once more on what could be saved of it. */
  withRescue<T>(work: () => T): T {
    try {
      return work();
    } catch (error) {
      if (!this.#rescue(error)) throw error;
      return work();
    }
  }

  /** Saves what can be read of the file, where somebody else has found it damaged. */
  rescue(): void {
    this.#rescue(new DamagedValueError());
  }

  /** Fails when the file is damaged. It takes long: only for whoever has a suspicion. */
  check(): void {
    if (this.#pragma('quick_check(1)') !== 'ok') throw new DamagedValueError();
  }

  select<T extends TableName>(table: T, condition = '1', ...values: SqlValue[]): Row<T>[] {
    return this.#select(table, columnsOf(table), condition, values) as Row<T>[];
  }

  /** Rows without the records in them. */
  selectColumns<T extends TableName>(
    table: T,
    condition: string,
    ...values: SqlValue[]
  ): Omit<Row<T>, 'json'>[] {
    const columns = columnsOf(table).filter(([name]) => name !== 'json');
    return this.#select(table, columns, condition, values) as Omit<Row<T>, 'json'>[];
  }

  get<T extends TableName>(table: T, key: string): Row<T> | undefined {
    return this.select(table, `${keyOf(table)} = ?`, key)[0];
  }

  has(table: TableName, key: string): boolean {
    return this.query(`SELECT 1 FROM ${table} WHERE ${keyOf(table)} = ?`, key).length > 0;
  }

  /** Stores a whole row. One with the same key is replaced, and keeps its place in the table's order. */
  put<T extends TableName>(table: T, row: Partial<Row<T>>): void {
    const changes = columnsOf(table).map(([name]) => `${name} = excluded.${name}`);
    const onConflict = `ON CONFLICT (${keyOf(table)}) DO UPDATE SET ${changes}`;
    this.run(`INSERT ${intoTable(table)} ${onConflict}`, ...rowToSql(table, row));
  }

  /** Adds a row, and fails when there is one with the same key. */
  add<T extends TableName>(table: T, row: Partial<Row<T>>): void {
    this.run(`INSERT ${intoTable(table)}`, ...rowToSql(table, row));
  }

  delete(table: TableName, condition = '1', ...values: SqlValue[]): void {
    this.run(`DELETE FROM ${table} WHERE ${condition}`, ...values);
  }

  count(table: TableName): number {
    return Number(this.query(`SELECT count(*) FROM ${table}`)[0]?.[0]);
  }

  query(sql: string, ...values: SqlValue[]): SqlValue[][] {
    return this.withRescue(() => this.#prepare(sql).all(values)) as SqlValue[][];
  }

  run(sql: string, ...values: SqlValue[]): void {
    this.withRescue(() => this.#prepare(sql).run(values));
  }

  #select(table: TableName, columns: [string, Column][], condition: string, values: SqlValue[]) {
    const selected = columns.map(([name, { long }]) => (long ? asBytes(name) : name));
    return this.withRescue(() =>
      this.query(`SELECT ${selected} FROM ${table} WHERE ${condition}`, ...values).map((row) =>
        rowFromSql(columns, row),
      ),
    );
  }

  #pragma(name: string): SqlValue {
    return this.query(`PRAGMA ${name}`)[0]?.[0] ?? null;
  }

  #prepare(sql: string): Connection.Statement {
    let statement = this.#statements.get(sql);
    if (!statement) {
      statement = this.#connection.prepare(sql);
      if (statement.reader) statement.raw();
      this.#statements.set(sql, statement);
    }
    return statement;
  }

  /** Whether the error told of damage, and what can be read has been saved. */
  #rescue(error: unknown): boolean {
    if (!isDamage(error) || this.#connection.inTransaction) return false;
    this.#report('The library is damaged. What can be read of it is saved', error);
    emptyDamagedFile(this.path, this.#connection);
    prepareTables(this.#connection, this.path);
    this.#dataVersion = null;
    this.rescues++;
    this.#tellOfRescue();
    return true;
  }

  #tellOfRescue(): void {
    // What lies in the trash is not what the user would count.
    this.#saved = Number(this.query('SELECT count(*) FROM Library WHERE trashed = 0')[0]?.[0]);
    this.#watchRescues(this.#saved);
  }
}
