import { readIdentifiers } from '@reflorium/shared';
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
const bareDoi = /^(?:doi:?\s*)?10\.[^/\s]+\//i;

/** Some DOIs have ".com" in them. */
const isAddress = (text: string) =>
  !/\s/.test(text) &&
  /^(?:https?|www)|\.(?:org|com)/i.test(text) &&
  !doiLink.test(text) &&
  !bareDoi.test(text);

const googleBook = /https?:\/\/books\.google\.[a-z.]+\/books[^\s#]{0,500}[?&]id=([\w-]+)/i;

/** An address there that names a work by its number says all. */
const libraryOfMedicine = /[/.]ncbi\.nlm\.nih\.gov\//i;

/** Who knows the works that identifiers name. Other sites have numbers that look like those of arXiv within their DOIs. */
function readNumbers(text: string): SearchStrategy[] {
  const found = new Map(readIdentifiers(text).map(({ field, value }) => [field, value]));
  const [doi, pmid, pmc] = [found.get('doi'), found.get('pmid'), found.get('pmc')];
  const arxivid = found.get('arxivid') ?? (doi ? undefined : /\d{4}\.\d{4,}/.exec(text)?.[0]);
  return [
    ...(doi ? [match('CrossRef', { doi }), match('PubMed', { doi })] : []),
    ...(pmid ? [match('PubMed', { pmid })] : []),
    ...(pmc && !doi && !pmid ? [match('PubMed', { pmc })] : []),
    ...(arxivid ? [match('ArXiv', { arxivid })] : []),
  ];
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
  const gbooksId = googleBook.exec(text)?.[1];
  const numbers = gbooksId ? [match('GoogleBooks', { gbooksId })] : [...readNumbers(text), ...readIsbn(text)];
  const isNumbered = Boolean(gbooksId) || (libraryOfMedicine.test(text) && numbers.length > 0);
  const strategies: SearchStrategy[] = [
    ...(format ? [{ name: format, method: 'read', query: text, shouldSearch: false } as const] : []),
    ...(isAddress(text) && !isNumbered ? [match('PublishersPage', { url: [text] })] : []),
    ...numbers,
  ];
  const words = cleanText(text);
  if (strategies.length === 0 && words) {
    for (const name of plugins) strategies.push({ name, method: 'search', query: words, shouldSearch: true });
  }
  return isDocAddOn() ? strategies.filter(({ name }) => addOnPlugins.has(name)) : strategies;
}

/** Whether a text names a work by more than words. */
export const matchesAnyIdPlugin = (text: string): boolean =>
  getStrategies(text).some(({ shouldSearch }) => !shouldSearch);
