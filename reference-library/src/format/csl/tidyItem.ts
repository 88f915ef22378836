import type { Pub } from '@reflorium/shared';
import { writeGenre } from './genres';
import type { CslItem } from './item';
import { countPages, isPageCount } from './pageCounts';
import { nameToHtml } from './titles';

/** Names the kind of a work where styles expect it. */
function nameKind(record: Pub, item: CslItem, language?: string): void {
  if (record.pubtype === 'RF_COMPUTER_PROGRAM') item.medium = writeGenre('Computer software', language);
  if (record.pubtype === 'RF_THESIS') item.genre ??= writeGenre('thesis', language);
  // The series of a working paper may only repeat its kind: "Working Paper Series".
  if (record.genre && record.series?.replace(/ Series$/i, '') === record.genre)
    delete item['collection-title'];
  // The series of a numbered report is its kind: "NBER Working Paper 21899".
  if (record.pubtype === 'RF_REPORT' && item.number && !item.genre && item['collection-title']) {
    item.genre = String(item['collection-title']).replace(/ Series$/i, '');
    delete item['collection-title'];
  }
}

/** Removes what references don't mention, although databases and programs add it. */
function dropUnprinted({ archive, archivePrefix, pubtype }: Pub, item: CslItem): void {
  // `archivePrefix` fills it too, but styles would print "arXiv" after an article that a journal has published.
  if (archivePrefix && !archive) delete item.archive;
  if (/^(?:online|virtual(?: event)?)$/i.test(String(item['publisher-place'])))
    delete item['publisher-place'];
  if (/^(?:electronic|online|print)$/i.test(String(item.medium))) delete item.medium;
  if (pubtype === 'RF_NEWS_ARTICLE') for (const name of ['publisher', 'publisher-place']) delete item[name];
  // Google Scholar adds the publisher to every article.
  if (pubtype === 'RF_ARTICLE' && item['container-title']) delete item.publisher;
  // The editor who handled the article, or the advisor of the thesis.
  if ((pubtype === 'RF_ARTICLE' || pubtype === 'RF_THESIS') && item.author) delete item.editor;
}

const toWords = (text: unknown) =>
  String(text)
    .replace(/<[^<>]*>/g, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Whether two names are the same, regardless of capitals, punctuation and markup. */
const isSameName = (one: unknown, other: unknown) => toWords(one) === toWords(other);

/** Removes names that styles would print twice, such as that of a conference and its proceedings. */
function dropRepeated(item: CslItem): void {
  if (isSameName(item.event, item['container-title'])) delete item.event;
  if (isSameName(item.title, item['collection-title'])) delete item['collection-title'];
  if (!item['collection-title']) delete item['collection-number'];
}

const wholeWorks: ReadonlySet<string | undefined> = new Set([
  'RF_BOOK',
  'RF_MANUAL',
  'RF_REPORT',
  'RF_STANDARD',
  'RF_THESIS',
]);

/** Types of parts that are also used for whole works. For example, CAB calls books articles. */
const maybeWhole: ReadonlySet<string | undefined> = new Set(['RF_ARTICLE', 'RF_CONFERENCE_PAPER', 'RF_MISC']);

/** Whether `page` is the number of pages, not a range. In a part of another work, "1-9" is a range. */
function hasPageCount({ pubtype, volume }: Pub, item: CslItem): boolean {
  if (!isPageCount(item.page)) return false;
  const isAlone = !item['container-title'] && !volume && !/^1[-–]/.test(String(item.page));
  return wholeWorks.has(pubtype) || (maybeWhole.has(pubtype) && isAlone);
}

/** Moves, adds and removes variables, so that styles print them once and in the right place. */
export function tidyItem(record: Pub, item: CslItem, language?: string): void {
  // All styles print the site of a web page, but only half of them its publisher.
  if (item.type === 'webpage' && item.publisher && !item['publisher-place']) {
    item['container-title'] ??= nameToHtml(String(item.publisher));
    delete item.publisher;
  }
  // The date of a talk is that of its event.
  if (item.type === 'speech' && item.issued) item['event-date'] ??= item.issued;
  nameKind(record, item, language);
  dropUnprinted(record, item);
  dropRepeated(item);
  if (hasPageCount(record, item)) {
    item['number-of-pages'] ??= countPages(item.page);
    delete item.page;
  }
}
