import { lazy, type Pub } from '@reflorium/shared';
import { parseDate } from '../../library/dates';
import { getFields } from '../../library/fields';
import { addXref } from '../../library/links';
import { checkValidityOfISSN } from '../../library/links/identifiers';
import { getPubType } from '../../library/types';
import { unique } from '../../runtime/array';
import { extractISBNs } from '../../runtime/identifiers';
import { joinExternalPDFFilenames } from '../../runtime/text';
import { type FieldRule, fillFields } from '../reader/fillFields';
import journalCommands from './data/journalCommands.json';
import { readFileNames } from './fileNames';
import { type RawEntry, textOf } from './rawEntry';

const linkFields = Array.from({ length: 7 }, (_, at) => `citeulike-linkout-${at}`);

/** The order in which the fields of an entry are visited: the first with a value fills a record field. */
export const hierarchy: readonly string[] = (
  'citekey pubtype address annote author bookauthor booktitle chapter edition editor editora editorb editorc ' +
  'translator howpublished pubstate institution journal shortjournal journalabr journaltitle fjournal note number ' +
  'pages pagetotal publisher kind school series title shorttitle url volume doi pmid affiliation abstract copyright ' +
  'issn isbn ismn lccn keywords keyword authors editors language ' +
  `${linkFields.join(' ')} conference pdfurl pdf-url urlpdf abstracturl ee jstor_formatteddate date ` +
  'organization archiveprefix primaryclass eprint location volumes pmc pmcid mrnumber zbl zbmath sentelink file ' +
  'version venue eventtitle eventdate origdate urldate origtitle origpublisher origlocation'
).split(' ');

/** Names that the field table doesn't know, or knows for another field. */
const otherNames = {
  bookauthor: 'author',
  authors: 'author',
  editors: 'editor',
  editorc: 'contributor',
  organization: 'institution',
  shortjournal: 'journal',
  fjournal: 'journalfull',
  number: 'issue',
  keyword: 'keywords',
  pdfurl: 'url',
  'pdf-url': 'url',
  urlpdf: 'url',
  abstracturl: 'url',
  ee: 'url',
  jstor_formatteddate: 'published',
  pmcid: 'pmc',
  zbmath: 'zbl',
  sentelink: 'external_pdf_filename',
  file: 'external_pdf_filename',
} satisfies Record<string, keyof Pub>;

/** From BibTeX fields to record fields, in the order in which they are visited. */
export const MapIn = lazy((): ReadonlyMap<string, string> => {
  const fields = getFields();
  const biblatexNames = fields.flatMap(({ biblatex, name }) =>
    biblatex ? [[biblatex.toLowerCase(), name] as const] : [],
  );
  const known = new Map<string, string>();
  // Of several fields with one name the first counts.
  for (const [name, field] of [
    ...Object.entries(otherNames),
    ...linkFields.map((name) => [name, 'url'] as const),
    ...biblatexNames,
    ...fields.map(({ name }) => [name.toLowerCase(), name] as const),
    ...fields.map(({ bibtex_name = '', name }) => [bibtex_name, name] as const),
  ]) {
    if (!known.has(name)) known.set(name, field);
  }
  const names = unique([...hierarchy, ...biblatexNames.map(([name]) => name)]);
  return new Map(names.flatMap((name) => (known.has(name) ? [[name, known.get(name)!] as const] : [])));
});

const rows = lazy(() => [...MapIn()]);

/** A record while it is filled. */
type Draft = Pub & { files?: string[]; accyear?: string; accmonth?: string; accday?: string };
type Value = NonNullable<RawEntry[string]>;

/** Stores a date that has a year, unless the target holds one that says as much. */
export function parseDateString(target: object, key: string, text: string): void {
  const dates = target as Record<string, ReturnType<typeof parseDate> | undefined>;
  // Of a span of time the beginning counts, but several years are printed as such.
  const start = text.replace(/^(\d{4}-\d\d(?:-\d\d)?)\/.*$/, '$1').replace(/^(\d{4})\/(\d{4})$/, '$1–$2');
  const date = parseDate(start);
  const held = dates[key];
  const saysMore = !held || (date.month && !held.month) || (date.day && !held.day);
  if (date.year && saysMore) dates[key] = date;
}

function addAddress(record: Draft, value: Value, name: string): void {
  const text = String(value);
  if (!/\s/.test(text)) record.url!.push(text);
  else if (name === 'ee')
    record.url!.push(...text.split(/,\s+/).filter((part) => /^(?:https?|ftp)/.test(part)));
}

type Rule = FieldRule<Draft, Value>;

const addDate =
  (field: keyof Pub): Rule =>
  (record, value) =>
    parseDateString(record, field, String(value));

/** How the values of a field are stored. Any other field keeps its first. */
const rules: ReadonlyMap<string, Rule> = new Map(
  Object.entries<Rule>({
    url: addAddress,
    note(record, value) {
      record.note = record.note ? `${record.note}\n${value}` : String(value);
    },
    external_pdf_filename(record, value, name) {
      record.files = [...(record.files ?? []), ...readFileNames(String(value), name)];
    },
    published: addDate('published'),
    originally_published: addDate('originally_published'),
    conference_date: addDate('conference_date'),
    accessed: addDate('accessed'),
  }),
);

function joinFiles(record: Draft): void {
  if (record.files?.length) record.external_pdf_filename = joinExternalPDFFilenames(record.files);
  delete record.files;
}

/** Keeps the first two valid numbers of a list: the number and the alternative one. */
function setNumbers(record: Draft, field: 'isbn' | 'issn', [first, second]: readonly string[]): void {
  delete record[field];
  if (first) record[field] = first;
  if (first && second) record[`${field}_alt`] = second;
}

function readSerialNumbers(record: Draft): void {
  const { isbn, issn } = record;
  if (isbn) setNumbers(record, 'isbn', extractISBNs(isbn, { convert: true, unique: true, normalize: true }));
  if (issn) setNumbers(record, 'issn', issn.split(',').map(checkValidityOfISSN));
}

function readArxivId(record: Draft, entry: RawEntry): void {
  const isArxiv = /^arxiv$/i.test(textOf(entry, 'archiveprefix').trim());
  const id = (isArxiv && textOf(entry, 'eprint')) || textOf(entry, 'arxiv');
  if (id) record.arxivid = id;
}

/** What a number may count: the first of these that the type has takes it. */
const countedFields = ['issue', 'number', 'patent_number', 'series_number'] as const;

/** A report or patent has a number of its own, and a book one in its series. */
function placeNumber(record: Draft): void {
  const unused = getPubType(record.pubtype)?.excluded_fields;
  const field = countedFields.find((name) => !unused?.includes(name)) ?? 'issue';
  if (field === 'issue' || !record.issue || record[field]) return;
  record[field] = record.issue;
  delete record.issue;
}

/** Several DOIs in one field: the others belong to associated works. */
function splitDois(record: Draft): void {
  const [doi, ...others] = record.doi?.split(/,\s+/) ?? [];
  if (others.length === 0) return;
  record.doi = doi;
  for (const other of others) addXref(record, { type: 'article', doi: other });
}

const namesOfCommands = new Map(Object.entries(journalCommands));

/** "J.Biol.Chem" becomes "J. Biol. Chem". The astronomers' database names journals by commands, such as "\apj". */
function readJournal(record: Draft): void {
  const [short, full] = namesOfCommands.get(record.journal ?? '') ?? [];
  if (short) Object.assign(record, { journal: short, journalfull: full });
  else if (record.journal) record.journal = record.journal.replace(/(?<=\p{L})\.(?=\p{Lu})/gu, '. ');
}

/** What was published as an address only is a page, unless it stands in a journal. */
function readHowPublished(record: Draft): void {
  const address = record.howpublished?.trim();
  if (!address || !/^(?:https?|ftp):\/\/\S+$/.test(address)) return;
  record.url!.push(address);
  delete record.howpublished;
  if (!record.journal) record.pubtype = 'RF_WEBSITE';
}

/** The writer notes the day on which a page was read; of what is not known it says "NA". */
function readAccessedNote(record: Draft): void {
  const found = /(?:^|; )Accessed:\s(\d{4})-(\d\d?|NA)-(\d\d?|NA)$/m.exec(record.note ?? '');
  if (!found) return;
  const [line, accyear, accmonth, accday] = found;
  Object.assign(record, { accyear, accmonth, accday });
  record.note = record.note!.replace(line!, '').trim();
  if (!record.note) delete record.note;
}

function keepCitekey(record: Draft): void {
  if (record.citekey) record.original_citekey = record.citekey;
  delete record.citekey;
}

const corrections = [
  joinFiles,
  readSerialNumbers,
  readArxivId,
  splitDois,
  readJournal,
  readHowPublished,
  placeNumber,
  readAccessedNote,
  keepCitekey,
];

/** Makes a record of an entry. Fields in `extraFields` that have no place in a record go over under their own names. */
export function makeRecord(entry: RawEntry, extraFields: readonly string[] = []): Pub {
  const record: Draft = { url: [] };
  const values = new Map(Object.entries(entry));
  const valuesOf = (name: string) => {
    const value = values.get(name);
    return value?.length ? [typeof value === 'string' ? value.trim() : value] : [];
  };
  fillFields(record, rows(), valuesOf, rules);
  const extra = extraFields.filter((name) => !MapIn().has(name)).map((name) => [name, name] as const);
  fillFields(record, extra, valuesOf, rules);
  for (const correct of corrections) correct(record, entry);
  return record;
}
