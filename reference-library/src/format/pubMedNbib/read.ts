import type { Pub } from '@reflorium/shared';
import { fillFields } from '../reader/fillFields';
import { importedText } from '../reader/importedText';
import { nameJournal } from '../reader/nameJournal';
import { readEach } from '../reader/readEach';
import { joinDates } from '../reader/rules';
import { readTaggedText, type TaggedFormat, type TaggedValue } from '../reader/taggedText';
import fields from './data/fields.json';
import { readEricSource } from './eric';
import { type Draft, rules } from './rules';

const format: TaggedFormat = {
  // Lines that lost their indent may begin with "DNA-binding" or "IL-2". The education database has numbers for addresses.
  tagLine: /^ {0,4}(PMID|[A-Z]{2,4}(?=\s{0,2}-(?!\S))|\d{4}(?= ?- https?:))\s{0,2}-(.*)$/s,
  begins(tag, value, { tags, afterEmptyLine }) {
    if (tag === 'PMID') return tags.size !== 1 || !tags.has('OWN');
    // Records of that database have no number of their own.
    if (tag === 'OWN' && value === 'ERIC') return afterEmptyLine || tags.has('OWN');
    // In PubMed the source is the last that is told of a work.
    return afterEmptyLine && tags.has('SO') && (tags.has('PMID') || tags.has('PMC'));
  },
};

const fieldOf: ReadonlyMap<string, string> = new Map(Object.entries(fields));

/** A value on one line, without the quotation marks of a translated title. */
export const cleanString = (text: string): string =>
  text
    .replace(/^'(.*)'\.$/s, '$1')
    .replace(/\s{2,}|\n/g, ' ')
    .trim();

/** The date of the issue, to which the date online adds what it lacks if both are of one year. */
function joinOnlineDate(record: Draft): void {
  const { published, onlineDate } = record;
  delete record.onlineDate;
  if (!onlineDate?.year) return;
  if (!published?.year) record.published = onlineDate;
  else if (!published.season) Object.assign(published, joinDates([published, onlineDate]));
}

function readEntry(values: readonly TaggedValue[]): Pub | undefined {
  const record: Draft = {};
  const hasFullNames = values.some(({ tag }) => tag === 'FAU');
  // What is said of a person follows the name, so the values are taken in the order of the text.
  for (const { tag, value } of values) {
    const field = tag === 'AU' && !hasFullNames ? 'shortAuthor' : fieldOf.get(tag);
    if (field) fillFields(record, [[tag, field]], () => [cleanString(value)], rules, { keeps: 'last' });
  }
  if (Object.keys(record).length === 0) return undefined;
  const textOf = (wanted: string) =>
    values.flatMap(({ tag, value }) => (tag === wanted ? cleanString(value) : [])).join(';');
  if (textOf('OWN') === 'ERIC') readEricSource(record, textOf);
  joinOnlineDate(record);
  if (record.journalfull) record.journalfull = nameJournal(record.journalfull, record.language);
  record.pubtype ??= record.booktitle ? 'RF_BOOK_CHAPTER' : 'RF_ARTICLE';
  if (record.pubtype === 'RF_BOOK' && !record.title && record.booktitle) {
    record.title = record.booktitle;
    delete record.booktitle;
  }
  return record as Pub;
}

/** The records of an export of PubMed as tagged text, not yet cleaned. */
export const parsePubMedNBIB = (text: string | undefined): Pub[] =>
  readEach('PubMedNBIB', readTaggedText(importedText(text), format), readEntry);
