/** Stores a value in a record. `name` is what the foreign format calls it. */
export type FieldRule<R, V> = (record: R, value: V, name: string) => void;

const isEmpty = (value: unknown) => value === undefined || value === null || value === '';

/**
 * Fills a record from a foreign one. The rows say in which order foreign names are visited and which field each
 * fills; a field takes its values by its rule, or, where it has none, the first that is not empty.
 */
export function fillFields<R extends object, V>(
  record: R,
  rows: Iterable<readonly [name: string, field: string]>,
  valuesOf: (name: string) => readonly V[],
  rules: ReadonlyMap<string, FieldRule<R, V>>,
): void {
  const fields = record as Record<string, unknown>;
  for (const [name, field] of rows) {
    const rule = rules.get(field);
    for (const value of valuesOf(name)) {
      if (isEmpty(value)) continue;
      if (rule) rule(record, value, name);
      else if (isEmpty(fields[field])) fields[field] = value;
    }
  }
}
