import { matchInOrder, type Pub, type PubDate, textSha1 } from '@reflorium/shared';
import { deproxify, isLoginUrl } from '../../crawling/proxy';
import { unique } from '../../runtime/array';
import { toString as writeNames } from '../authors';
import { toHashText } from '../dates';
import { getIdentifierFieldNames, links } from '../links';

export type WriteDate = (date: PubDate | undefined) => string;

/** The hash of a record's main content. */
export function sha1(pub: Pub, writeDate: WriteDate = toHashText): string {
  const parts = [
    pub.title,
    pub.booktitle,
    pub.journal,
    writeNames(pub.author),
    writeNames(pub.editor),
    pub.publisher,
    writeDate(pub.published),
  ];
  return textSha1(parts.filter(Boolean).join(' '));
}

/** A text as duplicates are told by it. Runs of blanks go, single ones stay: the order of the steps is part of it. */
const looseText = (text: string) =>
  text
    .toLowerCase()
    .replace(/[.,\-/#!$%^&*;:{}=_`~()]/g, '')
    .replace(/\s{2,}/g, '');

/** The same for records of one work that are written a little differently. */
export function dupSha1(pub: Pub): string {
  const names = writeNames(pub.author?.slice(0, 2), { output: 'last', delim: ' ' });
  const parts = [pub.title ?? '', pub.booktitle ?? '', names].map(looseText);
  return textSha1(parts.filter(Boolean).join(' '));
}

const keyFields = ['sha1', 'dup_sha1', ...getIdentifierFieldNames()] as const;

/** The address without the library proxy through which the record was found. Login pages say nothing about it. */
function withoutProxy(address: string): string[] {
  return isLoginUrl(address) ? [] : [deproxify(address).cleanUrl];
}

const isWorkLink = (link: string) =>
  link.length <= 500 &&
  !/scopus\.com\/scopus\/inward/i.test(link) &&
  (/\d/.test(link) || /wikipedia\.org\/wiki\/./i.test(link));

const hasTwoPathSlashes = [/\/\/./g, /\/./g, /\//g];
const hasQuery = [/\/\/./g, /\//g, /\?./g, /=/g];
const isPdfFile = [/\/\/./g, /\/[^/]+\.pdf$/g];

/** Types whose pages are works themselves. */
const pageTypes: ReadonlySet<string | undefined> = new Set(['RF_WEBSITE', 'RF_VIDEO', 'RF_NEWS_ARTICLE']);

/** For records without a link that tells works apart: addresses without digits that still seem to. */
function otherLinks({ pubtype, url }: Pub): string[] {
  const urls = url || [];
  const named = urls.filter((link) => typeof link === 'string' && !/\d/.test(link));
  if (pageTypes.has(pubtype)) {
    return named.filter((link) => matchInOrder(link, hasTwoPathSlashes) || matchInOrder(link, hasQuery));
  }
  if (urls.length !== 1) return [];
  return named.filter(
    (link) => (/pdf/i.test(link) && matchInOrder(link, hasTwoPathSlashes)) || matchInOrder(link, isPdfFile),
  );
}

/** The keys of a record. Two records that share one describe the same work. An emptied list may be an empty text. */
export function collectIdList(pub: Pub): string[] {
  const fieldKeys = keyFields
    .filter((field) => pub[field] && (field !== 'isbn' || pub.pubtype === 'RF_BOOK'))
    .map((field) => `${field}:${pub[field]}`);
  const crawled = (pub.crawl_urls || []).filter((url) => typeof url === 'string').flatMap(withoutProxy);
  const workLinks = [...links(pub), ...crawled].filter(isWorkLink);
  return unique([
    ...fieldKeys,
    ...(workLinks.length > 0 ? workLinks : otherLinks(pub)).map((link) => `url:${link}`),
    ...(pub.webimport_sha1s || []).map((hash) => `webimport_sha1:${hash}`),
    ...(pub.original_id ? [`original_id:${pub.original_id}`] : []),
  ]);
}
