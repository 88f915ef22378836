import type { Pub } from '@reflorium/shared';
import { type Citation, parse } from '../../library/bibliographicData';
import type { DateParts } from './rules';

/** What the source line of a reference may say, such as "Nature 2001; 409(6816): 860-921". */
export type CitationFields = DateParts & Pick<Pub, 'journal' | 'volume' | 'issue' | 'pages' | 'doi'>;

/** The parts of a citation. The full stop behind "Nature." ends no abbreviation. */
export function readCitation(text: string, options?: Parameters<typeof parse>[1]): Citation {
  const citation = parse(text.trim(), options);
  return { ...citation, journal: citation.journal?.trim().replace(/^([^.]*)\.$/, '$1') };
}

/** Puts the named fields of a citation into a record, in place of what it has. Tells whether a journal was found. */
export function copyCitation(
  record: CitationFields,
  text: string,
  fields: readonly (keyof CitationFields)[],
): boolean {
  const citation = readCitation(text);
  for (const field of fields) if (citation[field]) record[field] = citation[field];
  return !!citation.journal;
}
