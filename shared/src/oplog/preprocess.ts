import { collectionUpdates, createLookupHash, lastUpdate } from './lookup';
import {
  collectionFieldOf,
  getServerTimestamp,
  isCollectionField,
  listKindOf,
  type Operation,
  withCollections,
} from './operations';

/** Drops what need not be uploaded: records that came and went, and updates that later ones overtake. */
export function preprocess(operations: readonly Operation[]): Operation[] {
  const lookup = createLookupHash(operations);
  return operations.filter((operation) => {
    const record = lookup.get(operation.id);
    const isCreated = Boolean(record?.insert.length);
    const isRemoved = Boolean(record?.remove.length);
    if (operation.action === 'insert') return !isRemoved;
    if (operation.action === 'remove') return !isCreated;
    // An insert carries the whole record as it is when it is uploaded.
    return !isCreated && !isRemoved && !isOvertaken(operation, (field) => lastUpdate(record, field));
  });
}

/** Labels and folders are merged one by one, so their updates never overtake each other as a whole. */
function isOvertaken(update: Operation, last: (field: string) => Operation | undefined): boolean {
  return (update.fields ?? []).every((field) => {
    const latest = last(field);
    return !isCollectionField(field) && latest && getServerTimestamp(latest) > update.timestamp;
  });
}

/**
 * Keeps, for each label or folder of a reference, the change that was made last. The whole log may hold the removal of
 * a label that `preprocess` has dropped with its insert.
 */
export function preprocessCollections(operations: readonly Operation[], log = operations): Operation[] {
  const lookup = createLookupHash(log);
  const written = new Map(log.map((operation, position) => [operation._id, position]));
  const position = (operation: Operation) => written.get(operation._id) ?? -1;

  return operations.flatMap((operation) => {
    const field = collectionFieldOf(operation);
    const ids = operation[listKindOf(operation)];
    if (!field || !ids) return [operation];

    const kept = ids.filter((id) => {
      if (lookup.get(id)?.remove.length) return false;
      const { pull, push } = collectionUpdates(lookup.get(operation.id), field, id);
      const rival = [...pull, ...push].filter((other) => other._id !== operation._id).at(-1);
      if (!rival) return true;
      const lead = operation.timestamp - getServerTimestamp(rival);
      // Two changes within one reading of the clock: the one that was written last stays.
      return lead > 0 || (lead === 0 && position(operation) > position(rival));
    });
    return withCollections(operation, kept);
  });
}
