import type { Pub } from '@reflorium/shared';
import { autoClean } from '../../library/autoClean';
import { escapeBraces } from '../../runtime/strings';
import { tidyPlace } from './tidyPlace';

const titles = ['title', 'booktitle'] as const;

/** Formats whose titles come as they are stored. */
const hasStoredTitles = (readerName: string) => /bibtex/i.test(readerName) || readerName === 'RefloriumJSON';

/**
 * Brings a record that a reader has made into its stored form. A brace in a title protects its case, as in BibTeX, so
 * those of other formats are marked as meant.
 */
export function cleanRecord(record: Pub, readerName: string): void {
  tidyPlace(record);
  autoClean(record);
  record.source = { ...record.source, format: readerName };
  if (hasStoredTitles(readerName) || !titles.some((field) => /[{}]/.test(record[field] ?? ''))) return;
  for (const field of titles) if (record[field]) record[field] = escapeBraces(record[field]);
  // The record's keys are made of its titles as they are stored.
  autoClean(record);
}

/** Records in their stored form. Readers whose records are taken from them directly give them so. */
export function cleanAll(records: Pub[]): Pub[] {
  for (const record of records) autoClean(record);
  return records;
}
