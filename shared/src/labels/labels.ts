import { getNames } from '../reference/readFields';
import type { Pub, PubDate } from '../reference/types';
import { purify } from '../sanitising/sanitising';
import { textToHtml } from '../text/entities';
import { interconvertString } from '../text/markupForms';
import { ellipsis } from '../text/shortening';
import { stripTags } from '../text/tags';
import { type AuthorStringOptions, authorToString, getAuthorType } from './names';

export interface LabelOptions {
  /** The longest label, in characters; 40 unless given. */
  maxLength?: number;
}

/** The names that a reference is shown by, as HTML that was not cleaned. */
export function publicationFormatAuthorsUncleaned(pub: Pub, options?: AuthorStringOptions): string {
  const field = getAuthorType(pub);
  return pub[field] ? authorToString(getNames(pub, field), options) : '[No author]';
}

/** The names that a reference is shown by, as HTML. */
export const publicationFormatAuthors = (pub: Pub, options?: AuthorStringOptions): string =>
  purify(publicationFormatAuthorsUncleaned(pub, options), 'authorextjs');

/** The names, else the title, as they are written. */
function namesOrTitle(pub: Pub, options?: AuthorStringOptions): string {
  if (getAuthorType(pub, 'multiple').length > 0) return publicationFormatAuthorsUncleaned(pub, options);
  return interconvertString(pub.title || '[untitled item]', { format: 'nomarkup' });
}

/** The names of a reference, or its title, as plain text. */
export const formatAuthors = (pub: Pub, options?: AuthorStringOptions & LabelOptions): string =>
  ellipsis(stripTags(namesOrTitle(pub, options)), options?.maxLength || 40);

/** The year as text, "" when there is none. */
export const yearString = (date: PubDate): string => (date.year ? String(date.year) : '');

/** The year of publication, or the empty text. */
export const yearOf = (pub: Pub): string => (pub.published ? yearString(pub.published) : '');

export const formatYear = (pub: Pub): string => yearOf(pub) || '[no date]';

const labelNames: AuthorStringOptions = { etAl: true, output: 'last', othersString: 'et al.' };

/** The label as it is written, with the tags that names may hold. */
export const formatAuthorYearUncleaned = (pub: Pub, { maxLength }: LabelOptions = {}): string =>
  ellipsis(`${namesOrTitle(pub, labelNames)} ${yearOf(pub)}`, maxLength || 40);

/** "Smith and Doe 2020": what a reference is called in lists, file names and documents. Plain text. */
export const formatAuthorYear = (pub: Pub, { maxLength }: LabelOptions = {}): string =>
  ellipsis(`${stripTags(namesOrTitle(pub, labelNames))} ${yearOf(pub)}`, maxLength || 40);

const bookTypes: ReadonlySet<string | undefined> = new Set([
  'RF_CONFERENCE_PAPER',
  'RF_BOOK_CHAPTER',
  'RF_WEBSITE',
]);

/** The field that says in what the work appeared. */
export const getJournalField = (pub: Pub): 'booktitle' | 'journal' =>
  bookTypes.has(pub.pubtype) ? 'booktitle' : 'journal';

export const getJournalString = (pub: Pub): string => pub[getJournalField(pub)] ?? '';

/** The label with the journal, as HTML. */
export function formatAuthorYearJournal(pub: Pub, noItalics = false): string {
  const label = textToHtml(formatAuthorYear(pub));
  const journal = getJournalString(pub);
  if (!journal) return label;
  const shown = noItalics ? journal : `<span style="font-style:italic;">${journal}</span>`;
  return purify(`${label} - ${shown}`, 'authorextjs');
}
