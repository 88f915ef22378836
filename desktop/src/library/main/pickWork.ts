import { type AuthorName, type DocPub, fieldNames, type Pub } from '@reflorium/shared';

const workFields: ReadonlySet<string> = new Set(
  [fieldNames.general, fieldNames.author, fieldNames.date, fieldNames.identifier].flat(),
);
const authorFields: readonly string[] = fieldNames.author;
/** By these the same work is found again. */
const keyFields: ReadonlySet<string> = new Set(['id_list', 'sha1', 'dup_sha1', 'citekey']);

const pick = <P extends Pub>(pub: P, isKept: (name: string) => boolean): P =>
  Object.fromEntries(Object.entries(pub).filter(([name]) => isKept(name))) as P;

const withoutId = ({ _id: _, ...name }: AuthorName): AuthorName => name;

/** What of a reference describes the work. Whose it is, where it is filed and when it was changed is left out. */
export function pickWork(pub: Pub): Pub {
  const names = authorFields.flatMap((field) => {
    const list = pub[field as 'author'];
    return Array.isArray(list) ? [[field, list.map(withoutId)] as const] : [];
  });
  return { ...pick(pub, (name) => workFields.has(name)), ...Object.fromEntries(names) };
}

/** A document's reference as a new one for the library: without the folders and marks of whoever had it before. */
export const pickNewPub = ({ _id, source_id, ...pub }: DocPub): DocPub => ({
  ...pick(pub, (name) => workFields.has(name) || keyFields.has(name)),
  _id,
  source_id,
});
