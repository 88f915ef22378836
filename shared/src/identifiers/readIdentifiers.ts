import { type IdentifierWith, identifiersWith } from './identifiers';

/** An identifier in the form in which references hold it. */
export interface Identifier {
  field: IdentifierWith<'read'>;
  value: string;
}

const readable = identifiersWith('read');

/**
 * The identifiers in a text, as they are printed, pasted or part of an address: "doi: 10.1000/182.", "PMID 13054692",
 * "arXiv:1207.7214v2". The one that says most of all comes first.
 */
export const readIdentifiers = (text: string): Identifier[] =>
  readable.flatMap(([field, { read }]) => {
    const value = read(text.trim());
    return value ? [{ field, value }] : [];
  });

/** The first of them. Undefined when the text names none. */
export const readIdentifier = (text: string): Identifier | undefined => readIdentifiers(text)[0];
