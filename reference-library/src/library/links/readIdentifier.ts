import { isbn10To13, isISBN10, isISBN13 } from '../../runtime/identifiers';

/** The fields in which references hold identifiers that people print and paste. */
export type IdentifierField = 'doi' | 'pmid' | 'pmc' | 'arxivid' | 'isbn';

/** An identifier in the form in which references hold it. */
export interface Identifier {
  field: IdentifierField;
  value: string;
}

const doi = /(?<![\d.])10\.\d{4,9}(?:\.\d+)*\/[^\s<>"“”]{1,500}/;

/** What publishers' addresses add behind a DOI. */
const addressEnd =
  /(?:\/(?:full|fulltext|abstract|abs|meta|html|pdf|epdf|references)|(?:v\d+)?\.(?:full|abstract|full-text)|\.pdf|\/)+$/i;

const isAddress = (text: string) => /^(?:https?:\/\/|www\.|(?:[\w-]+\.)+[a-z]{2,}\/)/i.test(text);

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** A bracket that opens within the DOI closes there too: "10.1016/0140-6736(92)91234-5". */
function closesMore(text: string): boolean {
  const count = (signs: string) => [...text].filter((sign) => signs.includes(sign)).length;
  return /[)\]}]$/.test(text) && count(')]}') > count('([{');
}

/** The DOI without what the sentence or address around it leaves at its end. */
function trimDoi(found: string): string {
  let end = found.length;
  while (end > 0 && (/[.,;:!?'’*]/.test(found[end - 1]!) || closesMore(found.slice(0, end)))) end--;
  return found.slice(0, end);
}

function readDoi(text: string): string | undefined {
  const word = text.split(/\s+/).find((part) => /10(?:\.|%2e)\d{4}/i.test(part)) ?? '';
  if (!isAddress(word)) {
    // A line may break between "https://doi.org/" or "doi:" and the rest.
    const found = doi.exec(text.includes('%2F') ? decode(text) : text)?.[0];
    return found && trimDoi(found);
  }
  // The DOI of a link to doi.org may hold any sign; other addresses go on behind it.
  const isLink = /^(?:https?:\/\/)?(?:[\w-]+\.)*doi\.org\//i.test(word);
  const found = doi.exec(decode(isLink ? word.replace(/\?locatt=.*/i, '') : word))?.[0];
  if (!found || isLink) return found && trimDoi(found);
  return trimDoi(found.replace(/[?&#].*/s, '')).replace(addressEnd, '');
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
