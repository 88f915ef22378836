import { readFile } from 'node:fs/promises';
import { cleanRecord, sharedLibrary } from '@reflorium/reference-library';
import type { Pub } from '@reflorium/shared';
import { decodeText } from './decodeText';

/** The formats of reference files, by their names in the library. */
export type FileFormat = 'Bibtex' | 'Ris';

/** The records of a text, not yet cleaned. Where its file is named wrongly, the text itself tells the format. */
function readText(text: string, named: FileFormat): { records: Pub[]; name: string } {
  const { format } = sharedLibrary;
  const records = format[named].doRead(text);
  const found = records.length === 0 && format.AbstractReader.guessFormat(text);
  if (!found) return { records, name: format[named].getName() };
  return { records: format[found].doRead(text), name: format[found].getName() };
}

/** The references in a file, cleaned. */
export async function readReferenceFile(path: string, format: FileFormat): Promise<Pub[]> {
  const { records, name } = readText(decodeText(await readFile(path)), format);
  for (const record of records) cleanRecord(record, name);
  return records;
}
