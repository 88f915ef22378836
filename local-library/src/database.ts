import Connection from 'libsql';
import { columnsOf, type Row, schema, schemaVersion, type TableName } from './schema';

type SqlValue = string | number | null;

/**
 * Rows in and out of the library's file. Statements are built from the schema's own names alone; every value goes in
 * as a parameter.
 */
export class Database {
  readonly #connection: Connection.Database;
  readonly #statements = new Map<string, Connection.Statement>();
  #dataVersion: SqlValue = 0;

  constructor(path: string) {
    this.#connection = new Connection(path);
    try {
      this.#prepareFile();
    } catch (error) {
      this.#connection.close();
      throw error;
    }
  }

  /** Whether another program has written into the file since this was last asked. */
  hasChangedElsewhere(): boolean {
    const last = this.#dataVersion;
    this.#dataVersion = this.#pragma('data_version');
    return this.#dataVersion !== last;
  }

  /** Leaves nothing of deleted rows in the files, and gives the space back. */
  eraseDeleted(): void {
    try {
      this.#connection.exec('VACUUM; PRAGMA wal_checkpoint(TRUNCATE)');
    } catch (error) {
      // It takes free space on the disk. The rows are gone in any case.
      console.error('What was deleted from the library may still lie in its file:', error);
    }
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
    this.#connection.exec('BEGIN IMMEDIATE');
    try {
      const result = change();
      this.#connection.exec('COMMIT');
      return result;
    } catch (error) {
      // A full disk ends the transaction by itself.
      if (this.#connection.inTransaction) this.#connection.exec('ROLLBACK');
      throw error;
    }
  }

  select<T extends TableName>(table: T, condition = '1', ...values: SqlValue[]): Row<T>[] {
    const columns = columnsOf(table);
    const names = columns.map(([name]) => name).join(', ');
    return this.query(`SELECT ${names} FROM ${table} WHERE ${condition}`, ...values).map((row) => {
      const members = columns.map(([name, { type }], place) => [
        name,
        type === 'boolean' ? row[place] === 1 : row[place],
      ]);
      return Object.fromEntries(members) as Row<T>;
    });
  }

  get<T extends TableName>(table: T, key: string): Row<T> | undefined {
    return this.select(table, `${keyOf(table)} = ?`, key)[0];
  }

  /** Stores a whole row. One with the same key is replaced, and keeps its place in the table's order. */
  put<T extends TableName>(table: T, row: Partial<Row<T>>): void {
    const changes = columnsOf(table).map(([name]) => `${name} = excluded.${name}`);
    this.#insert(table, row, `ON CONFLICT (${keyOf(table)}) DO UPDATE SET ${changes.join(', ')}`);
  }

  /** Adds a row, and fails when there is one with the same key. */
  add<T extends TableName>(table: T, row: Partial<Row<T>>): void {
    this.#insert(table, row, '');
  }

  delete(table: TableName, condition = '1', ...values: SqlValue[]): void {
    this.run(`DELETE FROM ${table} WHERE ${condition}`, ...values);
  }

  count(table: TableName): number {
    return Number(this.query(`SELECT count(*) FROM ${table}`)[0]?.[0]);
  }

  query(sql: string, ...values: SqlValue[]): SqlValue[][] {
    return this.#prepare(sql).all(values) as SqlValue[][];
  }

  run(sql: string, ...values: SqlValue[]): void {
    this.#prepare(sql).run(values);
  }

  #pragma(name: string): SqlValue {
    return this.query(`PRAGMA ${name}`)[0]?.[0] ?? null;
  }

  #insert(table: TableName, row: { [column: string]: unknown }, onConflict: string): void {
    const columns = columnsOf(table);
    const names = columns.map(([name]) => name).join(', ');
    const places = columns.map(() => '?').join(', ');
    const values = columns.map(([name, column]) => toSql(column.type, row[name] ?? column.default));
    this.run(`INSERT INTO ${table} (${names}) VALUES (${places}) ${onConflict}`, ...values);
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

  #prepareFile(): void {
    // Most references with an abstract fit into a page of this size.
    this.#connection.exec('PRAGMA busy_timeout = 5000; PRAGMA page_size = 8192; PRAGMA journal_mode = WAL');
    // A change that has been committed outlives a crash of the program and of the computer. The file beside the
    // library in which changes arrive shrinks again after a large import.
    this.#connection.exec('PRAGMA synchronous = FULL; PRAGMA journal_size_limit = 4194304');
    // On macOS nothing else makes the disk write changes before what they replace is overwritten.
    this.#connection.exec('PRAGMA checkpoint_fullfsync = ON');
    const isNew = () => this.#pragma('user_version') === 0;
    if (isNew()) {
      // Another program may be making the tables at this moment.
      this.transaction(() => {
        if (isNew()) this.#createTables();
      });
    }
    const version = this.#pragma('user_version');
    if (version !== schemaVersion) {
      throw new Error(
        `The library has schema version ${version}; this program knows version ${schemaVersion}`,
      );
    }
  }

  #createTables(): void {
    for (const table of Object.keys(schema) as TableName[]) {
      const columns = columnsOf(table).map(([name, column]) => {
        const type = column.type === 'boolean' ? 'INTEGER' : column.type.toUpperCase();
        const primary = name === keyOf(table) ? ' PRIMARY KEY' : '';
        return `${name} ${type}${primary}${column.optional ? '' : ' NOT NULL'}`;
      });
      this.run(`CREATE TABLE ${table} (${columns.join(', ')})`);
      for (const [name] of columnsOf(table).filter(([, column]) => column.indexed)) {
        this.run(`CREATE INDEX ${table}_${name} ON ${table} (${name})`);
      }
    }
    this.run('CREATE TABLE IdentityKeys (pub_id TEXT, key TEXT, PRIMARY KEY (pub_id, key)) WITHOUT ROWID');
    this.run('CREATE INDEX IdentityKeys_key ON IdentityKeys (key)');
    this.run(`PRAGMA user_version = ${schemaVersion}`);
  }
}

const keyOf = (table: TableName): string => columnsOf(table)[0]?.[0] ?? '_id';

/**
 * The driver ends the process when it is given a boolean, writes a number into a text column as "5.0" and cuts a text
 * at its first zero character.
 */
function toSql(type: string, value: unknown): SqlValue {
  if (value === undefined || value === null) return null;
  return type === 'text' ? String(value).replaceAll('\0', ' ') : Number(value);
}
