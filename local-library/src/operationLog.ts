import { oplog } from '@reflorium/shared';
import type { Database } from './database';
import type { RecordStore } from './recordStore';

/** An op-log entry as it is uploaded: with the present values of what it changed. */
export type UploadEntry = Omit<oplog.Operation, 'timestamp'> & { timestamp?: number };

/** The changes that the service hasn't confirmed, in the order in which they were made. */
export function readLog(database: Database, condition = '1', ...values: string[]): oplog.Operation[] {
  // Of two changes at one time the one that was written first comes first.
  const rows = database.select('Changes', `${condition} ORDER BY timestamp, id, rowid`, ...values);
  return rows.filter(oplog.isKnown).map(({ fields, push, pull, ...row }) => {
    const lists = Object.entries({ fields, push, pull }).filter(([, ids]) => ids !== '');
    return { ...row, ...Object.fromEntries(lists.map(([name, ids]) => [name, ids.split(',')])) };
  }) as oplog.Operation[];
}

/**
 * The log without what has since been undone. The service may already have the records that were uploaded up to the
 * given time, though its answer got lost: their removal and their later changes must go up too.
 */
export function shrinkLog(log: readonly oplog.Operation[], uploadedTo: number): oplog.Operation[] {
  const removed = new Set(log.filter(({ action }) => action === 'remove').map(({ id }) => id));
  const isUploaded = ({ action, timestamp }: oplog.Operation) =>
    action === 'insert' && timestamp <= uploadedTo;
  const kept = new Set(oplog.preprocess(log.filter((entry) => !isUploaded(entry))));
  const entries = log.filter((entry) => kept.has(entry) || (isUploaded(entry) && !removed.has(entry.id)));
  return oplog.preprocessCollections(entries, log);
}

/** When the present texts of some records were written, by record, and by record and field. */
function readEditTimes(database: Database, ids: readonly string[]): Map<string, number> {
  const times = new Map<string, number>();
  const log = readLog(database, 'id IN (SELECT value FROM json_each(?))', JSON.stringify(ids));
  for (const { id, fields = [], timestamp } of log)
    for (const key of [id, ...fields.map((name) => `${id} ${name}`)]) times.set(key, timestamp);
  return times;
}

/**
 * Gives each entry the data that the service is to take over. Entries of records that are gone drop out. No text goes up as
 * older than it is, or whoever corrects it elsewhere would be overtaken by its own entry: a record takes the time of its
 * newest text, and a field that was edited since the log was read goes up the next time.
 */
export function completeOplogData(store: RecordStore, entries: readonly UploadEntry[]): UploadEntry[] {
  const ids = entries.filter(({ action }) => action !== 'remove').map(({ id }) => id);
  const times = ids.length > 0 ? readEditTimes(store.database, ids) : new Map<string, number>();
  return entries.flatMap((entry): UploadEntry[] => {
    if (entry.action === 'remove') return [entry];
    const { id, timestamp = 0 } = entry;
    const record = store.read(entry.mcollection, id);
    if (!record) return [];
    const data = oplog.ignoreFields(record, entry.mcollection);
    if (entry.action === 'insert') {
      const written = timestamp || record.created || 0;
      return [{ ...entry, timestamp: Math.max(written, times.get(id) ?? 0), data }];
    }
    if (entry.resync || !entry.fields) return [{ ...entry, data }];
    // Labels and folders are merged one by one.
    const isPresent = (name: string) =>
      oplog.isCollectionField(name) || timestamp >= (times.get(`${id} ${name}`) ?? 0);
    const fields = entry.fields.filter(isPresent);
    if (fields.length === 0) return [];
    const changed = fields.filter((name) => name in data).map((name) => [name, data[name]]);
    // A label or folder may have been removed since the log was read.
    const push = entry.push?.filter((one) => fields.some((name) => [data[name]].flat().includes(one)));
    if (push?.length === 0) return [];
    return [{ ...entry, fields, ...(push && { push }), data: Object.fromEntries(changed) }];
  });
}
