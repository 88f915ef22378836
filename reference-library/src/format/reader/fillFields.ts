/** Stores a value in a record. `name` is what the foreign format calls it. */
export type FieldRule<R, V> = (record: R, value: V, name: string) => void;

/** What a foreign format calls a value, or where in a record it stands, and the field that takes it. */
export type FieldRow = readonly [name: string, field: string];

export interface FillOptions<V> {
  /** What a field without a rule stores of a value; the value itself unless given. */
  read?: (value: V) => unknown;
  /** Which of several values a field without a rule keeps; the first unless given. */
  keeps?: 'first' | 'last';
}

const isEmpty = (value: unknown) => value === undefined || value === null || value === '';

/** The rows of a table that names, for each field, where its values stand, the best place first. */
export const toRows = (places: Readonly<Record<string, readonly string[]>>): FieldRow[] =>
  Object.entries(places).flatMap(([field, names]) => names.map((name) => [name, field] as const));

/**
 * Fills a record from a foreign one. The rows say in which order foreign names are visited and which field each
 * fills; a field takes its values by its rule, or, where it has none, the first that is not empty.
 */
export function fillFields<R extends object, V>(
  record: R,
  rows: Iterable<FieldRow>,
  valuesOf: (name: string, field: string) => readonly V[],
  rules: ReadonlyMap<string, FieldRule<R, V>>,
  { read = (value) => value, keeps = 'first' }: FillOptions<V> = {},
): void {
  const fields = record as Record<string, unknown>;
  for (const [name, field] of rows) {
    const rule = rules.get(field);
    for (const value of valuesOf(name, field)) {
      if (isEmpty(value)) continue;
      if (rule) {
        rule(record, value, name);
        continue;
      }
      const stored = read(value);
      if (!isEmpty(stored) && (keeps === 'last' || isEmpty(fields[field]))) fields[field] = stored;
    }
  }
}
