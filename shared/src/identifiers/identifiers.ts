import type { fieldNames } from '../reference/fieldNames';
import { normalizeDoi, readDoi, removeAll } from './dois';
import { normalizeIsbn, normalizeIssn, readIsbn } from './serialNumbers';

type IdentifierField = (typeof fieldNames.identifier)[number];

/** The kinds of identifiers, each by the field that holds it. A field for a second one is no kind of its own. */
export type IdentifierName =
  | Exclude<IdentifierField, 'user_citekey' | 'associated_doi' | `${string}_alt`>
  | 'scopusid'
  | 'patent_number';

/** All that is true of one kind. What a kind has no answer to is left out. */
export interface IdentifierRow {
  /**
   * Its place among the keys by which references of one work find each other, or 0 if it gives none. Stored libraries
   * hold the keys in this order.
   */
  keyPlace: number;
  /** Whether it is given to one work alone, so that two of them tell two works apart. */
  isOfOneWork: boolean;
  /** One in small letters without what may differ where two are the same. */
  toCompare?(value: string): string;
  /** Whether searches find references by it. */
  isSearched: boolean;
  /** The field of a second one. */
  alternative?: IdentifierField & `${string}_alt`;

  /** What is printed before it. */
  label?: string;
  /**
   * Finds it in a text that is printed or pasted, or in an address, and gives it as references hold it. What a DOI or an
   * address holds in its middle is none of another kind.
   */
  read?(text: string): string | undefined;
  /** What stands before it in the DOI that its service has made of it, by which the work is cited too. */
  inDoi?: string;
  /** Whether the words of a search are one. */
  isQuery?(words: string): boolean;

  /** A value of its field without what people write around it. `repair` mends what was hidden by an encoding. */
  normalize?(value: string, repair: (decoded: string) => string): string;
  /** Values that are one. In others one is looked for. */
  bare?: RegExp;
  /** How one looks in references out of documents, whose fields may hold anything. */
  form?: RegExp;

  /** What stands before it in the address of its page. It follows as it is: such links are stored keys. */
  link?: string;
  /** Tells the links of the service. Its own is then one of the reference's links, and goes when it is deleted. */
  site?: RegExp;
  /** What lists of links call the service. */
  siteName?: string;
  /** The links that its own takes the place of: the same one by plain http, or all to the service. */
  replaces?: 'http' | 'site';
  /** Finds it in a link. A reference that lacks it gets it so. */
  inLink?: RegExp;
}

/** The first group that one of the patterns finds. */
const firstOf =
  (...patterns: readonly RegExp[]) =>
  (text: string): string | undefined => {
    for (const pattern of patterns) {
      const found = pattern.exec(text)?.[1];
      if (found) return found;
    }
    return undefined;
  };

const pubMedPage = /(?:pubmed\.ncbi\.nlm\.nih\.gov|ncbi\.nlm\.nih\.gov\/pubmed)\/(\d+)/i;

const arxivNumber = String.raw`(\d{4}\.\d{4,5}|[a-z-]+(?:\.[a-z]{2})?\/\d{7})(?:v\d+)?`;
const arxivBefore = (start: string) => new RegExp(String.raw`\b${start}${arxivNumber}`, 'i');

/** Every kind of identifier, in the order in which links and searches take them. */
export const identifiers = {
  doi: {
    keyPlace: 3,
    isOfOneWork: true,
    // Some databases have two slashes in older ones: "10.1037//0022-3514.51.6".
    toCompare: (doi) => doi.replace('//', '/'),
    isSearched: true,
    label: 'doi:',
    read: readDoi,
    isQuery: (words) => /^10\.[^/]+\/[^\s<>]/.test(words),
    normalize: normalizeDoi,
    bare: /^10\./,
    form: /^(?=.{9})10\.\d{4,5}\/\S+/,
    link: 'http://dx.doi.org/',
    site: /doi\.org/i,
    inLink: /^((?:http:\/\/)?dx\.doi\.org.*|(?:https:\/\/)?doi\.org.*)/s,
  },
  pmid: {
    keyPlace: 6,
    isOfOneWork: true,
    isSearched: true,
    label: 'PMID ',
    read: firstOf(/\bPMID:?\s*(\d{1,8})\b/i, pubMedPage, /^(\d{7,8})$/),
    isQuery: (words) => /^\d{7,8}$/.test(words),
    normalize: (value) => removeAll(value, /^pmid:?/i),
    bare: /^\d+$/,
    form: /^\d+$/,
    link: 'https://www.ncbi.nlm.nih.gov/pubmed/',
    site: /pubmed\.ncbi\.nlm\.nih\.gov|ncbi\.nlm\.nih\.gov\/(?:pubmed|\d)/i,
    siteName: 'PubMed',
    replaces: 'http',
    inLink: pubMedPage,
  },
  pmc: {
    keyPlace: 5,
    isOfOneWork: true,
    toCompare: (id) => id.replace(/^pmc/, ''),
    isSearched: true,
    label: 'PMC',
    read: (text) => /\bPMC\s?(\d{3,})\b/i.exec(text)?.[1]?.replace(/^/, 'PMC'),
    isQuery: (words) => /PMC\d/i.test(words),
    bare: /^(?:PMC)?\d+$/i,
    form: /^(?:PMC\d{2,}|\S{5,}$)/i,
    link: 'https://www.ncbi.nlm.nih.gov/pmc/articles/',
    site: /pmc\.ncbi\.nlm\.nih\.gov|ncbi\.nlm\.nih\.gov\/pmc/i,
    siteName: 'PMC',
    replaces: 'http',
    inLink: /(?:pmc\.ncbi\.nlm\.nih\.gov|ncbi\.nlm\.nih\.gov\/pmc)\/articles\/(PMC\d+)/i,
  },
  arxivid: {
    keyPlace: 1,
    isOfOneWork: true,
    toCompare: (id) => id.replace(/v\d+$/, ''),
    isSearched: true,
    label: 'arXiv:',
    read: firstOf(
      arxivBefore(String.raw`arxiv:\s*`),
      arxivBefore(String.raw`10\.48550\/arxiv\.`),
      arxivBefore(String.raw`arxiv\.org\/(?:abs|pdf|html)\/`),
      /^(\d{4}\.\d{4,5})(?:v\d+)?$/,
    ),
    inDoi: '10.48550/arxiv.',
    isQuery: (words) => /\d{4}\.\d{4}/.test(words),
    link: 'http://arxiv.org/abs/',
    site: /arxiv\.org/i,
    siteName: 'arXiv',
    replaces: 'site',
  },
  issn: {
    keyPlace: 0,
    isOfOneWork: false,
    isSearched: true,
    alternative: 'issn_alt',
    normalize: normalizeIssn,
  },
  isbn: {
    keyPlace: 2,
    isOfOneWork: false,
    isSearched: true,
    alternative: 'isbn_alt',
    label: 'ISBN ',
    read: readIsbn,
    isQuery: (words) => /^(?:\d{10}|\d{13}|\d{9}X|\d{12}X)$/i.test(words.replace(/[-\s.]/g, '')),
    normalize: normalizeIsbn,
  },
  lccn: { keyPlace: 0, isOfOneWork: false, isSearched: true, link: 'http://lccn.loc.gov/' },
  ismn: { keyPlace: 0, isOfOneWork: false, isSearched: true },
  scopusid: {
    keyPlace: 0,
    isOfOneWork: false,
    isSearched: false,
    link: 'https://www.reaxys.com/reaxys/secured/fulltext.do?performed=true&citationNumber=',
    site: /reaxys\.com/i,
  },
  zbl: {
    keyPlace: 7,
    isOfOneWork: false,
    isSearched: true,
    normalize: (value) => removeAll(value, /(?<!\s)\s*zbl\s*/i),
    link: 'https://zbmath.org/?q=an:',
    site: /zbmath\.org/i,
    inLink: /zbmath\.org\/\?q=an:(.+)/is,
  },
  mr: {
    keyPlace: 8,
    isOfOneWork: false,
    isSearched: true,
    link: 'http://www.ams.org/mathscinet-getitem?mr=',
    site: /ams\.org\/mathscinet/i,
    inLink: /ams\.org\/mathscinet-getitem\?mr=(.+)/is,
  },
  patent_number: { keyPlace: 4, isOfOneWork: false, isSearched: false },
} satisfies Record<IdentifierName, IdentifierRow>;

/** The kinds whose rows say something of their own to a question. */
export type IdentifierWith<A extends keyof IdentifierRow> = {
  [N in IdentifierName]: (typeof identifiers)[N] extends Record<A, unknown> ? N : never;
}[IdentifierName];

/** The kinds that have an answer to a question, each with its row. */
export function identifiersWith<A extends keyof IdentifierRow>(answer: A) {
  type Row = IdentifierRow & Required<Pick<IdentifierRow, A>>;
  return (Object.entries(identifiers) as unknown as [IdentifierWith<A>, Row][]).filter(
    ([, row]) => row[answer],
  );
}

/** A value of a field as references hold it. People paste addresses too: what looks like no identifier is searched for one. */
export function normalizeIdentifier(
  name: IdentifierName,
  value: string,
  repair: (decoded: string) => string,
): string {
  const { normalize, bare, read }: IdentifierRow = identifiers[name];
  const normal = normalize ? normalize(value, repair) : value.trim();
  if (!normal || !bare || bare.test(normal)) return normal;
  return read?.(normal) ?? normal;
}

/** An identifier in the form in which it is compared. */
export function identifierToCompare(name: IdentifierName, value: unknown): string {
  const { toCompare }: IdentifierRow = identifiers[name];
  const text = String(value).toLowerCase();
  return toCompare ? toCompare(text) : text;
}

/** Whether two identifiers of a kind are the same, however they are written. */
export const isSameIdentifier = (name: IdentifierName, one: unknown, other: unknown): boolean =>
  identifierToCompare(name, one) === identifierToCompare(name, other);
