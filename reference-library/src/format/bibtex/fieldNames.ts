import type { FieldDescriptor } from '@reflorium/shared';
import { getField } from '../../library/fields';

/** The key stands before the fields; the others mean something in their own library only. */
const neverWritten = new Set(['_id', 'owner', 'user_citekey', 'citekey', 'associated_doi']);

/** Whether entries have the field. A name that is no field of a reference, such as "month", is one of entries alone. */
export function isWritten(name: string): boolean {
  const { export_persist, bibtex_persist, bibtex_support } = getField(name) ?? {};
  return (
    [export_persist, bibtex_persist, bibtex_support].every((flag) => flag !== false) &&
    !neverWritten.has(name)
  );
}

/** Under which name a field is written, and read again. */
export const bibtexNameOf = (name: string): string => getField(name)?.bibtex_name ?? name;

/** Of the dates only that of the publication is written, and by its parts. */
export const isWrittenAsText = ({ name, fieldType }: Readonly<FieldDescriptor>): boolean =>
  ['general', 'author', 'identifier'].includes(fieldType) && isWritten(name);
