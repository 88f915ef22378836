import type { Pub } from '@reflorium/shared';
import { autoClean } from '../../library/autoClean';
import { escapeBraces } from '../../runtime/strings';

/**
 * Brings a record that a reader has made into its stored form. A brace in a title protects its case, as in BibTeX, so
 * those of other formats are marked as meant.
 */
export function cleanRecord(record: Pub, readerName: string): void {
  autoClean(record);
  record.source = { ...record.source, format: readerName };
  if (/bibtex/i.test(readerName)) return;
  if (record.title) record.title = escapeBraces(record.title);
  if (record.booktitle) record.booktitle = escapeBraces(record.booktitle);
}
