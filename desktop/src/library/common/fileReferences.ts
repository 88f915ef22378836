import type { Pub } from '@reflorium/shared';

/** A reference of the library, as far as an imported file has brought it. */
export type FilePub = Pub & {
  isFromFile?: boolean;
  /** What the file said of a reference that was edited here since. */
  fileForm?: Pub;
};

export const isFromFile = (pub: FilePub): boolean => pub.isFromFile === true;

/** A reference that the user has made their own: written by hand, or edited after it came from a file. */
export const isOwnWork = (pub: FilePub): boolean => !isFromFile(pub) || pub.fileForm !== undefined;

/** What belongs to the library and not to the work. An edit of it changes nothing that the file has said. */
const libraryFields = [
  '_id',
  'created',
  'fileForm',
  'folders',
  'isFromFile',
  'labels',
  'owner',
  'starred',
  'trashed',
] as const satisfies readonly (keyof FilePub)[];

/** What an edit of a reference changes in the library. With the first one, what the file has said is kept beside it. */
export function keepFileForm(before: FilePub | undefined, changes: Pub): FilePub {
  if (!before || isOwnWork(before)) return changes;
  const said = Object.entries(before).filter(([name]) => !libraryFields.some((one) => one === name));
  return { ...changes, fileForm: Object.fromEntries(said) };
}

/** The reference as one that no file will replace any more. */
export function withoutFile({ isFromFile: _, fileForm: __, ...pub }: FilePub): Pub {
  return pub;
}
