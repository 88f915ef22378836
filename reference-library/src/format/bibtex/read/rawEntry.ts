import type { AuthorName } from '@reflorium/shared';

/** An entry by the file's own field names, in lower case. It inherits nothing: a file may name a field as it likes. */
export interface RawEntry {
  pubtype?: string;
  citekey?: string;
  [field: string]: string | AuthorName[] | undefined;
}

export const newRawEntry = (members: RawEntry): RawEntry => Object.assign(Object.create(null), members);

/** The text of a field, or the empty text. */
export const textOf = (entry: RawEntry, field: string): string => {
  const value = entry[field];
  return typeof value === 'string' ? value : '';
};

/** Gives a field's text to another name that has none. */
export function moveText(entry: RawEntry, from: string, to: string): void {
  if (!textOf(entry, from) || textOf(entry, to)) return;
  entry[to] = entry[from];
  delete entry[from];
}
