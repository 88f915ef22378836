import {
  type AuthorName,
  fieldNames,
  isOthers,
  type Pub,
  type PubDate,
  type PubTypeId,
  readFields,
} from '@reflorium/shared';
import { host } from '../../host';
import { toCSL as nameToCSL } from '../../library/authors/write';
import { getOutputMapForPubType } from '../../library/fieldMaps';
import { getOutputTypeForPub } from '../../library/foreignTypes';
import { findJurisdictionKey, getCourtAbbreviation } from '../../library/legal/jurisdictions';
import { links } from '../../library/links/links';
import { getPatentNumber } from '../../library/patentOffices';
import { getTypeForPub } from '../../library/types';
import { clone, extendIf, isString } from '../../runtime/objects';
import { remember } from '../../runtime/remember';
import { removeControlChars } from '../../runtime/strings';
import { dateToCSL } from './dates';
import type { Annotation, Annotations, CslItem, CslWriteOptions } from './item';
import { applyPostModifications, applyPreModifications, readStyleConfig } from './styleRules';
import { nameToHtml, titleToHtml } from './titles';
import { countPages, settleType, writeGenre } from './workTypes';

export type { CslItem, CslWriteOptions } from './item';

type OutputMap = ReadonlyMap<string, string>;

/** A style may let fields through that the type keeps out. */
function makeMap(type: string | undefined, csl_excluded_fields?: readonly string[]): OutputMap {
  const map = getOutputMapForPubType(type, 'csl', csl_excluded_fields && { csl_excluded_fields });
  // What stands there for a patent names its office once more.
  if (type === 'RF_PATENT') return new Map([...map].filter(([field]) => field !== 'journal'));
  // The publisher of proceedings goes before the organisation behind the conference.
  if (type === 'RF_CONFERENCE_PAPER') {
    return new Map(
      [...map].sort(([one], [other]) => Number(one === 'institution') - Number(other === 'institution')),
    );
  }
  // Styles print which thesis or report it is; where its own words are not known its kind says so.
  if (type === 'RF_THESIS' || type === 'RF_REPORT') return new Map([...map, ['kind', 'genre']]);
  // Of what is no book, this often tells who brought it out.
  return type === 'RF_MISC' ? new Map([...map, ['howpublished', 'publisher']]) : map;
}

const usualMap = remember((type: string | undefined) => makeMap(type));

/** From the fields of a type to their variables. */
const outputMap = (type: string | undefined, keptOut?: readonly string[]): OutputMap =>
  keptOut ? makeMap(type, keptOut) : usualMap(type);

/** The variables that the fields of a type may fill. */
export function getMapping(type: PubTypeId): Record<string, string[]> {
  const mapping = Object.fromEntries([...outputMap(type)].map(([field, variable]) => [field, [variable]]));
  if (mapping.journal?.includes('container-title')) mapping.journal.push('container-title-short');
  mapping.pages?.push('page-first', 'page-last');
  return mapping;
}

const noSigns = ['', ''] as const;
const unsignedFields = new Set(['pages', 'published', 'accessed', 'edition', 'doi']);

/** Gives each field that the record has its own pair of signs, from U+2600 on. */
function annotate(record: Pub, map: OutputMap): Annotations {
  let sign = 0x2600;
  const next = () => String.fromCodePoint(sign++);
  const entries = [...map].flatMap(([field, csl]): [string, Annotation][] => {
    if (record[field as keyof Pub] === undefined) return [];
    return [[field, { csl, symbols: unsignedFields.has(field) ? noSigns : [next(), next()] }]];
  });
  return Object.fromEntries(entries);
}

/** What the writing of one field has at hand. */
interface Writing {
  record: Pub;
  item: CslItem;
  variable: string;
  prefixSuffix: string;
  start: string;
  end: string;
}

export function _add_citeproc_abbrev(item: CslItem, key: string, value: string, variable: string): void {
  item.abbreviations = {
    ...item.abbreviations,
    [variable]: { ...item.abbreviations?.[variable], [key]: value },
  };
}

/** Records keep the old host of DOI links, by which they are known. References show the one that is in use. */
function writeUrl({ record, start, end }: Writing): string | undefined {
  const address = [record.url].flat()[0] || links(record)[0];
  return address && start + address.replace(/^https?:\/\/dx\.doi\.org\//, 'https://doi.org/') + end;
}

/** Processors fail over a list without names. */
function writeNames(names: readonly AuthorName[], { start }: Writing) {
  const written = (names || []).map(nameToCSL);
  if (!written[0] || names.every(isOthers)) return undefined;
  if (start) written[0].family = start + (written[0].family ?? '');
  return written;
}

function writeTitle(title: string, { record, prefixSuffix, start, end }: Writing): string {
  return start + titleToHtml(title, record.language) + prefixSuffix + end;
}

const abbreviatingTypes: ReadonlySet<string | undefined> = new Set([
  'RF_ARTICLE',
  'RF_NEWS_ARTICLE',
  'RF_MISC',
]);

/** With the journal's full name known, `journal` is its abbreviation, and styles choose between the two. */
function writeJournal(journal: string, { record, item, variable, prefixSuffix, start, end }: Writing) {
  if (!abbreviatingTypes.has(record.pubtype)) return nameToHtml(journal);
  const written = start + journal + prefixSuffix + end;
  if (!record.journalfull) return nameToHtml(written);
  const fullName = record.journalfull + prefixSuffix;
  item['container-title-short'] = written;
  item.journalAbbreviation = written;
  _add_citeproc_abbrev(item, fullName, written, variable);
  return start + nameToHtml(fullName) + end;
}

const ordinals = 'first second third fourth fifth sixth seventh eighth ninth tenth'.split(' ');

/** Styles print a number as "2nd ed.", and "Second", "2nd edition" or "2. Aufl." as they are, so these become numbers. */
function writeEdition(edition: unknown): string {
  const text = String(edition).trim();
  const count = text.replace(/\b(?:ed|edn|edition|aufl|auflage)\.?$/i, '').trim();
  const place = ordinals.indexOf(count.toLowerCase());
  return place < 0 ? (/^(\d+)(?:st|nd|rd|th|\.)?$/i.exec(count)?.[1] ?? text) : String(place + 1);
}

/** Processors read "99-02" as two numbers, unless its hyphen is marked as one. */
const writeNumber = (number: unknown, { start, end }: Writing) =>
  start + String(number).replaceAll('-', '\\-') + end;

/** Journals begin to count anew: "3rd ser.", "n.s." */
function writeSeries(series: string, { pubtype }: Pub): string {
  if (pubtype !== 'RF_ARTICLE') return nameToHtml(series);
  if (/^new series$/i.test(series)) return 'n.s.';
  return /^\d$/.test(series) ? `${series}${['th', 'st', 'nd', 'rd'][Number(series)] ?? 'th'} ser.` : series;
}

/** "Online", "E-mail" and addresses tell nothing of who it was. */
const writeHowPublished = (text: string, { variable }: Writing) =>
  variable === 'publisher' && /https?:|online|accessed|e-?mail/i.test(text) ? undefined : text;

type FieldWriter = (value: never, writing: Writing) => CslItem[string];

/** The fields that are not simply written as text. */
const fieldWriters: ReadonlyMap<string, FieldWriter> = new Map<string, FieldWriter>([
  ...fieldNames.date.map((name) => [name, (date: PubDate) => dateToCSL(date)] as const),
  ...fieldNames.author.map((name) => [name, writeNames] as const),
  ...(['title', 'booktitle', 'original_title', 'titleshort'] as const).map(
    (name) => [name, writeTitle] as const,
  ),
  ['journal', writeJournal],
  ['edition', writeEdition],
  ['genre', (genre: string, { start, end }) => start + nameToHtml(writeGenre(genre)) + end],
  ['howpublished', writeHowPublished],
  // A document of a government is not called so.
  ['kind', (kind: string) => (kind === 'Government Report' ? undefined : writeGenre(kind))],
  ['num_pages', countPages],
  ['number', writeNumber],
  ['series', (series: string, { record, start, end }) => start + writeSeries(series, record) + end],
  ['patent_number', (_, writing) => writeNumber(getPatentNumber(writing.record), writing)],
  ['language', (language: string) => language],
  // Styles say themselves that it is one.
  [
    'version',
    (version: string, { start, end }) =>
      start + String(version).replace(/^v(?:ersion)?\.? ?(?=\d)/i, '') + end,
  ],
  [
    'court',
    (court: string, { record }) => getCourtAbbreviation(court, findJurisdictionKey(record.jurisdiction)),
  ],
  // A processor expects the key of a jurisdiction here, not its name.
  ['jurisdiction', (name: string) => findJurisdictionKey(name) || undefined],
]);

function writeField(field: string, writing: Writing): CslItem[string] {
  if (field === 'url') return writeUrl(writing);
  const value = writing.record[field as keyof Pub];
  if (value === undefined || value === null) return undefined;
  const writer = fieldWriters.get(field);
  return writer ? writer(value as never, writing) : writing.start + String(value) + writing.end;
}

/** Fills the item's variables. Of several fields that share one, the first with a value gives it. */
export function applyMapping(
  record: Pub,
  item: CslItem,
  map: OutputMap,
  prefixSuffix = '',
  annotations: Annotations = {},
): void {
  for (const [field, variable] of map) {
    const [opening, end] = annotations[field]?.symbols ?? noSigns;
    const start = opening && `${opening} `;
    const value = writeField(field, { record, item, variable, prefixSuffix, start, end });
    if (value === undefined || item[variable]) continue;
    item[variable] = isString(value) ? removeControlChars(value) : value;
  }
}

/** Printed works show their address only where the user wants it, or where nothing else leads to them. */
function keepsLinks(record: Pub, { includeDOI, includeURL, online_source }: CslWriteOptions) {
  const wanted = { DOI: !!includeDOI, URL: !!includeURL };
  const both = (keep: boolean) => ({ DOI: keep, URL: keep });
  if (online_source !== undefined) return both(!!online_source);
  switch (record.pubtype) {
    case 'RF_ARTICLE':
    case 'RF_NEWS_ARTICLE':
    case 'RF_CONFERENCE_PAPER':
      return record.pages ? wanted : both(true);
    case 'RF_BOOK':
    case 'RF_BOOK_CHAPTER':
      return /electronic book/i.test(record.kind ?? '') ? both(true) : wanted;
    default:
      return both(true);
  }
}

export function checkUrlAndDOI(record: Pub, item: CslItem, options: CslWriteOptions): void {
  const keep = keepsLinks(record, options);
  if (!keep.DOI) delete item.DOI;
  if (!keep.URL) delete item.URL;
}

/** The item of a record, which the style's rules may change. Undefined when the record's type has no CSL type. */
export function toCSL(record: Pub, options: CslWriteOptions): CslItem | undefined {
  extendIf(options, { prefixSuffix: '', includeDOI: 0 });
  extendIf(options, { includeURL: options.includeDOI });
  applyPreModifications(record, options);
  const type = getOutputTypeForPub(record, 'csl');
  if (!type) {
    host.log?.({
      type: 'error',
      subtype: 'Citeproc Output: missing CSL type',
      msg: 'No CSL type found when outputting to citeproc format',
      pub: record,
    });
    return undefined;
  }
  let map = outputMap(record.pubtype, readStyleConfig(options).options?.csl_excluded_fields);
  const annotations = options.annotate ? annotate(record, map) : {};
  if (options.extraKeys) map = new Map([...map, ...options.extraKeys.map((key) => [key, key] as const)]);
  const item: CslItem = { type };
  applyMapping(record, item, map, options.prefixSuffix, annotations);
  settleType(record, item);
  // A conference and its proceedings may have one name, which some styles would print twice.
  if (item.event === item['container-title']) delete item.event;
  const own = record as Pub & { online_source?: unknown };
  checkUrlAndDOI(
    record,
    item,
    Object.hasOwn(record, 'online_source')
      ? { ...options, online_source: own.online_source ?? false }
      : options,
  );
  applyPostModifications(item, options);
  if (!options.stringOutput && !options.noDataBackup) item['rf-data'] = clone(record);
  item._annotation = annotations;
  return item;
}

/** The record without the fields that its type doesn't use, as a copy whose members may be replaced. */
function usedFields(record: Pub): Pub {
  const copy = readFields<Pub>(record);
  // Their type has no publisher.
  if (copy.pubtype === 'RF_PREPRINT') copy.institution ||= copy.publisher;
  for (const field of getTypeForPub(record)?.excluded_fields ?? []) delete copy[field];
  return copy;
}

/** The CSL-JSON item of a record, as an object or as text. */
export function doWrite(
  records: Pub | readonly Pub[],
  options: CslWriteOptions & { stringOutput: true },
): string | undefined;
export function doWrite(
  records: Pub | readonly Pub[],
  options: CslWriteOptions & { stringOutput?: false },
): CslItem | undefined;
export function doWrite(records: Pub | readonly Pub[], options: CslWriteOptions) {
  const [record, ...others] = [records].flat() as Pub[];
  if (others.length > 0) console.warn('Only one pub at a time is supported!');
  const item = record && toCSL(usedFields(record), options);
  return item && options.stringOutput ? JSON.stringify(item, null, 2) : item;
}
