import type { Pub } from '@reflorium/shared';
import { citationParsers } from './citationParsers';
import type { DateParts } from './rules';

/** What the source line of a reference may say, such as "Nature 2001; 409(6816): 860-921". */
export type CitationFields = DateParts & Pick<Pub, 'journal' | 'volume' | 'issue' | 'pages' | 'doi'>;

/** Puts the named fields of a citation into a record, in place of what it has. Tells whether a journal was found. */
export function copyCitation(
  record: CitationFields,
  text: string,
  fields: readonly (keyof CitationFields)[],
): boolean {
  const citation = citationParsers.parseTemplates(text.trim());
  for (const field of fields) if (citation[field]) record[field] = citation[field];
  return !!citation.journal;
}
