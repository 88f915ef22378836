import { isbn10To13, isISBN10, isISBN13 } from '../../runtime/identifiers';
import { readDoi } from './dois';

/** The fields in which references hold identifiers that people print and paste. */
export type IdentifierField = 'doi' | 'pmid' | 'pmc' | 'arxivid' | 'isbn';

/** An identifier in the form in which references hold it. */
export interface Identifier {
  field: IdentifierField;
  value: string;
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

const arxivNumber = String.raw`(\d{4}\.\d{4,5}|[a-z-]+(?:\.[a-z]{2})?\/\d{7})(?:v\d+)?`;

function readIsbn(text: string): string | undefined {
  const labelled = /\bISBN(?:[-\s]?1[03](?!\d))?:?\s*([\dX][\dX\s\p{Pd}]{8,20})/iu.exec(text)?.[1];
  const digits = (labelled ?? text).toUpperCase().replace(/[\s\p{Pd}.]/gu, '');
  const isbn = [digits, digits.slice(0, 13), digits.slice(0, 10)].find(
    (one) => (labelled || one === digits) && (isISBN13(one) || isISBN10(one)),
  );
  return isbn && (isbn.length === 10 ? isbn10To13(isbn) : isbn);
}

/** How each identifier is found. What a DOI or an address holds in its middle is none of the others. */
const readers: readonly (readonly [IdentifierField, (text: string) => string | undefined])[] = [
  ['doi', readDoi],
  [
    'pmid',
    firstOf(
      /\bPMID:?\s*(\d{1,8})\b/i,
      /(?:ncbi\.nlm\.nih\.gov\/pubmed|pubmed\.ncbi\.nlm\.nih\.gov)\/(\d+)/i,
      /^(\d{7,8})$/,
    ),
  ],
  ['pmc', (text) => /\bPMC\s?(\d{3,})\b/i.exec(text)?.[1]?.replace(/^/, 'PMC')],
  [
    'arxivid',
    firstOf(
      new RegExp(String.raw`\barxiv:\s*${arxivNumber}`, 'i'),
      new RegExp(String.raw`\b10\.48550\/arxiv\.${arxivNumber}`, 'i'),
      new RegExp(String.raw`\barxiv\.org\/(?:abs|pdf|html)\/${arxivNumber}`, 'i'),
      /^(\d{4}\.\d{4,5})(?:v\d+)?$/,
    ),
  ],
  ['isbn', readIsbn],
];

/**
 * The identifiers in a text, as they are printed, pasted or part of an address: "doi: 10.1000/182.", "PMID 13054692",
 * "arXiv:1207.7214v2". The one that says most of all comes first.
 */
export const readIdentifiers = (text: string): Identifier[] =>
  readers.flatMap(([field, read]) => {
    const value = read(text.trim());
    return value ? [{ field, value }] : [];
  });

/** The first of them. Undefined when the text names none. */
export const readIdentifier = (text: string): Identifier | undefined => readIdentifiers(text)[0];
