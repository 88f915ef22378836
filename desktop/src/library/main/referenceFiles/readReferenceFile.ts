import { readFile } from 'node:fs/promises';
import { cleanRecord, sharedLibrary } from '@reflorium/reference-library';
import type { Pub } from '@reflorium/shared';

/** The formats of reference files, by their names in the library. */
export type FileFormat = 'Bibtex' | 'Ris';

/** In UTF-16 every second byte of a file's beginning is 0, which no other text has. */
function findUtf16([first, second, third, fourth]: Uint8Array): string | undefined {
  if ((first === 0xff && second === 0xfe) || (first && second === 0 && third && fourth === 0))
    return 'utf-16le';
  if ((first === 0xfe && second === 0xff) || (first === 0 && second && third === 0 && fourth))
    return 'utf-16be';
  return undefined;
}

/** The text of a file in the encoding that it has: files of older programs are not in UTF-8. */
function decodeText(bytes: Uint8Array): string {
  const utf16 = findUtf16(bytes);
  if (utf16) return new TextDecoder(utf16).decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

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
