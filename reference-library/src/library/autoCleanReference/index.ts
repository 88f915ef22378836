import {
  fieldNames,
  generateCitekey,
  keepOrRenewCitekey,
  type Pub,
  type PubDate,
  shortenURL,
} from '@reflorium/shared';
import { isPlainRecord } from '../../runtime/objects';
import { cleanAttachment } from '../attachments/clean';
import { markIncomplete, writeHashes } from '../autoClean/keys';
import { cleanMarkup } from '../autoClean/markup';
import { cleanNumbering, fillPages } from '../autoClean/numbering';
import { cleanPatent, fillBasics, fillJournal, takeArxivId } from '../autoClean/origins';
import { cleanDates, cleanNames } from '../autoClean/people';
import { loose, readValues } from '../autoClean/values';
import { extractDate, getFields as getDateMembers, toString as writeDate } from '../dates';
import { collectIdList } from '../identity';
import { cleanCrawlUrls, rewriteUrls } from '../links/identifiers';
import { getCitedByLink } from '../links/links';
import { typeFields } from '../pubtypes/typeFields';
import { cleanSerialNumbers, takeIdentifiers } from './identifiers';
import { cleanTexts, pruneEmptyValues } from './texts';

/** What is done to a reference out of a document: much the same as to one of the library, but its own selection. */
const steps: readonly ((pub: Pub) => void)[] = [
  listSingleNames,
  readValues,
  cleanTexts,
  fillBasics,
  (pub) => {
    pub.pubtype ||= 'RF_MISC';
  },
  takeArxivId,
  cleanPatent,
  takeIdentifiers,
  rewriteUrls,
  cleanCrawlUrls,
  (pub) => {
    const link = getCitedByLink(pub);
    if (link) pub.citedByLink = link;
  },
  cleanSerialNumbers,
  fillPages,
  cleanNumbering,
  (pub) => extractDate(pub, 'accessed', 'accessed'),
  cleanDates,
  settleDates,
  cleanNames,
  settleNames,
  fillJournal,
  cleanMarkup,
  dropUnknownKind,
  (pub) => pruneEmptyValues(pub, ['s3_fingerprint']),
  (pub) => {
    for (const attachment of pub.attachments ?? []) cleanAttachment(pub, attachment);
  },
  markIncomplete,
  (pub) => writeHashes(pub, writeLabelDate),
];

function listSingleNames(pub: Pub): void {
  const record = loose(pub);
  for (const field of fieldNames.author) if (isPlainRecord(record[field])) record[field] = [record[field]];
}

/** A date that says nothing is none, and what else programs put into dates goes. */
function settleDates(pub: Pub): void {
  for (const field of fieldNames.date) {
    const date = pub[field];
    const known = getDateMembers().flatMap(({ name }) => (date?.[name] ? [[name, date[name]]] : []));
    if (known.length > 0) pub[field] = Object.fromEntries(known);
    else delete pub[field];
  }
}

/** Names have no ids here, and organisations no parts of a person's name. */
function settleNames(pub: Pub): void {
  for (const name of fieldNames.author.flatMap((field) => pub[field] ?? [])) {
    delete name._id;
    if (!name.collective) continue;
    for (const part of ['first', 'last', 'initials', 'jr', 'orcid'] as const) delete name[part];
  }
}

/** Documents also know the sub-types that only the sibling product offers. */
function dropUnknownKind(pub: Pub): void {
  if (
    !typeFields()
      .get(pub.pubtype ?? '')
      ?.subtypes.has(pub.kind ?? '')
  )
    delete pub.kind;
}

/** The date as it goes into `sha1` here: where a part is missing, the text that it was read from. */
function writeLabelDate(date: PubDate | undefined): string {
  const { year, month, day, season, literal = '', unparsed = '' } = date ?? {};
  const isKnown = month ? year || day : year && !day && (season || !(literal || unparsed));
  return isKnown ? writeDate(date) : literal || unparsed;
}

export interface ReferenceCleaningOptions {
  /** Cleans a copy and leaves the reference as it is. */
  clone?: boolean;
  /** Cuts long addresses among the identity keys. True unless given. */
  shortenIDList?: boolean;
}

/** Brings a reference that another program left in a document into the form in which the library knows it. */
export async function autoCleanReference(
  reference: Pub,
  { clone = false, shortenIDList = true }: ReferenceCleaningOptions = {},
): Promise<Pub> {
  const pub = clone ? structuredClone(reference) : reference;
  for (const step of steps) step(pub);
  pub.citekey = pub.citekey ? await keepOrRenewCitekey(pub, [], pub.citekey) : await generateCitekey(pub, []);
  const keys = collectIdList(pub);
  pub.id_list = shortenIDList ? keys.map((key) => shortenURL(key)) : keys;
  delete pub.subfolders;
  return Object.assign(pub, { autoCleaned: 1 });
}
