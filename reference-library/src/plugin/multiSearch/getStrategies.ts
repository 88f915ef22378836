import { guessFormat } from '../../format/reader/guessFormat';
import { isDocAddOn } from '../../runtime/globals';
import { normalizeString } from '../../runtime/text';
import type { BookQuery } from '../books/GoogleBooks';

/** What is asked of one plugin, or of the reader of a format. */
export type SearchStrategy = { name: string; shouldSearch: boolean } & (
  | { method: 'read' | 'search'; query: string }
  | { method: 'match'; query: BookQuery }
);

const match = (name: string, query: BookQuery): SearchStrategy => ({
  name,
  method: 'match',
  query,
  shouldSearch: false,
});

const doiLink = /\b(?:dx\.)?doi\.org\//i;
const doi = /10\.[^/\s]+\/[^\s<>]+/;
const bareDoi = new RegExp(`^(?:doi:\\s*)?(${doi.source})`, 'i');
const linkedDoi = new RegExp(`${doiLink.source}(${doi.source})`, 'i');

/** Some DOIs have ".com" in them. */
const isAddress = (text: string) =>
  !/\s/.test(text) &&
  /^(?:https?|www)|\.(?:org|com)/i.test(text) &&
  !doiLink.test(text) &&
  !bareDoi.test(text);

/** Sites whose addresses name a work by its number there. */
const addresses: readonly [pattern: RegExp, toStrategy: (id: string) => SearchStrategy][] = [
  [
    /https?:\/\/books\.google\.[a-z.]+\/books[^\s#]{0,500}[?&]id=([\w-]+)/i,
    (id) => match('GoogleBooks', { gbooksId: id }),
  ],
  [
    /(?:ncbi\.nlm\.nih\.gov\/pubmed|pubmed\.ncbi\.nlm\.nih\.gov)\/(\d+)/i,
    (id) => match('PubMed', { pmid: id }),
  ],
  [
    /(?:ncbi\.nlm\.nih\.gov\/pmc|pmc\.ncbi\.nlm\.nih\.gov)\/articles\/(PMC\d+)/i,
    (id) => match('PubMed', { pmc: id.toUpperCase() }),
  ],
];

function readAddress(text: string): SearchStrategy[] {
  for (const [pattern, toStrategy] of addresses) {
    const id = pattern.exec(text)?.[1];
    if (id) return [toStrategy(id)];
  }
  return isAddress(text) ? [match('PublishersPage', { url: [text] })] : [];
}

/** A link may have the signs of its DOI encoded. */
function decodeLink(text: string): string {
  try {
    return doiLink.test(text) ? decodeURIComponent(text) : text;
  } catch {
    return text;
  }
}

function readDoi(text: string): SearchStrategy[] {
  const found = (bareDoi.exec(text) ?? linkedDoi.exec(decodeLink(text)))?.[1]?.replace(/\.+$/, '');
  return found ? [match('CrossRef', { doi: found }), match('PubMed', { doi: found })] : [];
}

function readPmid(text: string): SearchStrategy[] {
  const pmid = /pmid:\s*(\d+)/i.exec(text)?.[1] ?? /^\d{7,8}$/.exec(text)?.[0];
  return pmid ? [match('PubMed', { pmid })] : [];
}

function readArxivId(text: string): SearchStrategy[] {
  const arxivid = /\d{4}\.\d{4,}/.exec(text)?.[0];
  return arxivid ? [match('ArXiv', { arxivid })] : [];
}

function readIsbn(text: string): SearchStrategy[] {
  const isbn = text.replace(/^ISBN(?:-1[03])?:?/i, '').replace(/[-\s.]/g, '');
  const isIsbn = /^(?:\d{9}|\d{12})[\dX]$/i.test(isbn);
  return isIsbn ? [match('GoogleBooks', { isbn }), match('OpenLibrary', { isbn })] : [];
}

/** A reference as it stands in a list, without what says nothing to a search. */
export const cleanText = (text: string): string =>
  normalizeString(
    text
      .replace(/^\s*\d+\.(?!\d)/, '')
      .replace(/^\s*\[\d+\]/, '')
      .replace(/[:;.,&—–]/g, ' ')
      .replace(/\bet\s+al\b/g, ' ')
      .replace(/[‘’‛“”„‟¨']/g, ' '),
  );

const searchPlugins = ['PubMed', 'GoogleScholar', 'CrossRefSearch', 'GoogleBooks'];
const addOnPlugins = new Set(['PubMed', 'CrossRef', 'CrossRefSearch', 'GoogleBooks']);

/** Tells what a text is, a reference, an address, an identifier or words, and who is asked for it. */
export function getStrategies(given: string, plugins: readonly string[] = searchPlugins): SearchStrategy[] {
  const text = given.trim();
  const format = guessFormat(text);
  const strategies: SearchStrategy[] = [
    ...(format ? [{ name: format, method: 'read', query: text, shouldSearch: false } as const] : []),
    ...readAddress(text),
    ...readDoi(text),
    ...readPmid(text),
  ];
  const pmc = /PMC\d+/i.exec(text)?.[0].toUpperCase();
  if (pmc && strategies.length === 0) strategies.push(match('PubMed', { pmc }));
  strategies.push(...readArxivId(text), ...readIsbn(text));
  const words = cleanText(text);
  if (strategies.length === 0 && words) {
    for (const name of plugins) strategies.push({ name, method: 'search', query: words, shouldSearch: true });
  }
  return isDocAddOn() ? strategies.filter(({ name }) => addOnPlugins.has(name)) : strategies;
}

/** Whether a text names a work by more than words. */
export const matchesAnyIdPlugin = (text: string): boolean =>
  getStrategies(text).some(({ shouldSearch }) => !shouldSearch);
