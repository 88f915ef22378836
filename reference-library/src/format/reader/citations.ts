import type { Pub } from '@reflorium/shared';
import { host } from '../../host';
import type { DateParts } from './rules';

/** What the source line of a reference may say, such as "Nature 2001; 409(6816): 860-921". */
export type CitationFields = DateParts & Pick<Pub, 'journal' | 'volume' | 'issue' | 'pages' | 'doi'>;

interface CitationReader {
  parse(text: string): CitationFields;
}

/** The reader of citations is heavy, so it is asked for where the whole library is. */
const readCitation = (text: string): CitationFields =>
  (host.library?.library?.BibliographicData as CitationReader | undefined)?.parse(text) ?? {};

/** Puts the named fields of a citation into a record, in place of what it has. Tells whether a journal was found. */
export function copyCitation(
  record: CitationFields,
  text: string,
  fields: readonly (keyof CitationFields)[],
): boolean {
  const citation = readCitation(text.trim());
  for (const field of fields) if (citation[field]) record[field] = citation[field];
  return !!citation.journal;
}
