import type { AuthorName, Pub } from '@reflorium/shared';
import { host } from '../../host';

/** What is found in the text of a citation. */
export interface CitationParts {
  title?: string;
  journal?: string;
  volume?: string;
  issue?: string;
  number?: string;
  pages?: string;
  year?: string;
  month?: string;
  day?: string;
  author?: AuthorName[];
  editor?: string;
  place?: string;
  publisher?: string;
  institution?: string;
  conference?: string;
  conference_location?: string;
  conference_date?: string;
  doi?: string;
}

interface Court {
  jurisdiction?: string;
  court?: string;
}

/** Parts of the library's model that read citations and court names, where they are loaded. */
interface Parsers {
  BibliographicData?: { parse(text: string, options?: object): CitationParts };
  BibliographicInferer?: { parse(text: string): Pub };
  Jurisdictions?: { getJurisdiction(court: string): Court };
  Publication?: { autoCleanLegalDocs?(record: Pub): void };
}

const parsers = (): Parsers => (host.library?.library ?? {}) as Parsers;

/** Readers of citations are heavy, so they are asked for where the whole library is. Elsewhere nothing is found. */
export const citationParsers = {
  /** By the forms in which journals write citations. */
  parseTemplates: (text: string, options?: object): CitationParts =>
    parsers().BibliographicData?.parse(text, options) ?? {},
  /** By what each part of the text looks like: a clean record. */
  infer: (text: string): Pub => parsers().BibliographicInferer?.parse(text) ?? {},
  findCourt: (court: string): Court => parsers().Jurisdictions?.getJurisdiction(court) ?? {},
  cleanReporter: (record: Pub): void => parsers().Publication?.autoCleanLegalDocs?.(record),
};
