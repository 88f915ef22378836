import { oplog } from '@reflorium/shared';
import type { Database } from './database';
import type { RecordStore } from './recordStore';

/** An op-log entry as it is uploaded: with the present values of what it changed. */
export type UploadEntry = Omit<oplog.Operation, 'timestamp'> & { timestamp?: number };

/** What has changed here since the service last had all changes, without what has since been undone. */
export function getOplog(database: Database): oplog.Operation[] {
  // Of two changes at one time the one that was written first comes first.
  const rows = database.select('Changes', '1 ORDER BY timestamp, id, rowid').filter(oplog.isKnown);
  const log = rows.map(({ fields, push, pull, ...row }) => {
    const lists = Object.entries({ fields, push, pull }).filter(([, ids]) => ids !== '');
    return { ...row, ...Object.fromEntries(lists.map(([name, ids]) => [name, ids.split(',')])) };
  }) as oplog.Operation[];
  return oplog.preprocessCollections(oplog.preprocess(log), log);
}

/** Gives each entry the data that the service is to take over. Entries of records that are gone drop out. */
export function completeOplogData(store: RecordStore, entries: readonly UploadEntry[]): UploadEntry[] {
  return entries.flatMap((entry): UploadEntry[] => {
    if (entry.action === 'remove') return [entry];
    const record = store.read(entry.mcollection, entry.id);
    if (!record) return [];
    const data = oplog.ignoreFields(record, entry.mcollection);
    if (entry.action === 'insert') return [{ ...entry, timestamp: entry.timestamp ?? record.created, data }];
    if (entry.resync || !entry.fields) return [{ ...entry, data }];
    const changed = entry.fields.filter((name) => name in data).map((name) => [name, data[name]]);
    return [{ ...entry, data: Object.fromEntries(changed) }];
  });
}
