import { copyFileSync, existsSync, readFileSync, renameSync, rmSync, statfsSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import Connection from 'libsql';
import { readLeafPages } from './leafPages';
import { columnsOf, type Row, type TableName, tableNames } from './schema';
import {
  asBytes,
  DamagedValueError,
  intoTable,
  readRecord,
  rowFromSql,
  rowToSql,
  type SqlValue,
} from './sqlRows';
import { transaction } from './transaction';

/** A damaged library is kept beside the one that takes its place, until that is wiped. */
const keptPath = (path: string) => `${path}.damaged`;

/** The last changes lie in a file of their own. */
const parts = ['', '-wal'];

/** What the database says of a damaged file, and of one that is no database. */
const damageCodes: ReadonlySet<number> = new Set([11, 26]);

export const isDamage = (error: unknown): boolean =>
  error instanceof DamagedValueError ||
  damageCodes.has(Number((error as { rawCode?: number }).rawCode) & 0xff);

export function removeDamagedFile(path: string): void {
  for (const part of [...parts, '-shm']) rmSync(keptPath(path) + part, { force: true });
}

/** Sets a file aside that can't even be opened. */
export function setDamagedFileAside(path: string): void {
  removeDamagedFile(path);
  for (const part of parts) if (existsSync(path + part)) renameSync(path + part, keptPath(path) + part);
}

/**
 * Keeps a copy of a damaged file and leaves the file as good as new. It can't be renamed: it stays open as long as a
 * statement is in memory, and Windows leaves open files where they are.
 */
export function emptyDamagedFile(path: string, connection: Connection.Database): void {
  const { bavail, bsize } = statfsSync(dirname(path));
  // For the copy, for the rows that are saved, and for the file through which they arrive.
  if (bavail * bsize < statSync(path).size * 3) throw new Error('The disk has no space to save the library');
  removeDamagedFile(path);
  for (const part of parts) if (existsSync(path + part)) copyFileSync(path + part, keptPath(path) + part);
  connection.exec('PRAGMA writable_schema = ON');
  transaction(connection, () =>
    connection.exec('DELETE FROM sqlite_schema; PRAGMA user_version = 0; PRAGMA application_id = 0'),
  );
  connection.exec('PRAGMA writable_schema = RESET; VACUUM');
}

/** Fills the tables of a new file with what can be read of a damaged one that was in its place. */
export function takeOverDamagedFile(path: string, connection: Connection.Database): void {
  if (!existsSync(keptPath(path))) return;
  const damaged = new Connection(keptPath(path));
  // Else the database refuses a whole file that has lost its end.
  damaged.exec('PRAGMA writable_schema = ON');
  const add = <T extends TableName>(table: T, rows: Iterable<Row<T>>) => {
    const insert = connection.prepare(`INSERT OR IGNORE ${intoTable(table)}`);
    for (const row of rows) insert.run(rowToSql(table, row));
  };
  for (const table of tableNames) add(table, readableRows(damaged, table));
  damaged.close();
  add('Library', strayReferences(keptPath(path)));
  // So that the next sync compares the whole library with the service's, and brings back what is lost.
  connection.exec("UPDATE LocalSettings SET json = json_set(json, '$.last_server_sync', 0)");
}

/** What can be read in one piece. */
const largestFile = 2 ** 31 - 1;

/** The references in a file, also those that the database no longer finds there. */
function* strayReferences(path: string): Iterable<Row<'Library'>> {
  // What was deleted last may still be on its way into the file.
  if (statSync(`${path}-wal`, { throwIfNoEntry: false })?.size || statSync(path).size > largestFile) return;
  const file = readFileSync(path);
  const pageSize = file.length > 100 ? file.readUInt16BE(16) : 0;
  if (pageSize < 512) return;
  for (const values of readLeafPages(file, pageSize, columnsOf('Library').length)) {
    const row = readRow('Library', values);
    // Another table has as many columns, but a text in this one.
    if (typeof row?.created === 'number') yield row;
  }
}

const mostRows = 256;
/** More than any table has. */
const lastPlace = 2 ** 32;

/** The rows of a table that can be read. Past a damaged place the search for more goes on in growing steps. */
export function* readableRows<T extends TableName>(
  connection: Connection.Database,
  table: T,
): Iterable<Row<T>> {
  // Where a number belongs, damage may have left a text.
  const values = columnsOf(table).map(([name, { type }]) =>
    type === 'text' ? asBytes(name) : `${name} + 0`,
  );
  const sql = `SELECT rowid, ${values} FROM ${table} WHERE rowid >= ? ORDER BY rowid LIMIT ?`;
  let from = 0;
  let count = mostRows;
  let step = 1;
  while (from < lastPlace) {
    try {
      const rows = connection.prepare(sql).raw().all(from, count) as [number, ...SqlValue[]][];
      const last = rows.at(-1);
      if (!last) return;
      const isInOrder = rows.every(([place], index) => place >= from + index && place < lastPlace);
      if (!isInOrder) throw new DamagedValueError();
      yield* rows.flatMap(([, ...row]) => readRow(table, row) ?? []);
      from = last[0] + 1;
      count = Math.min(count * 2, mostRows);
      step = 1;
    } catch {
      // The damaged place lies somewhere among these rows.
      if (count > 1) count = 1;
      else {
        from += step;
        step *= 2;
      }
    }
  }
}

function readRow<T extends TableName>(table: T, values: SqlValue[]): Row<T> | undefined {
  try {
    const row = rowFromSql(columnsOf(table), values) as Row<T> & { json?: string | null };
    if (row.json) readRecord(row.json);
    return row;
  } catch {
    return undefined;
  }
}
