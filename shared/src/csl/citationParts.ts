import { formatAuthors, formatYear } from '../labels/labels';
import { writeCiteOptions } from '../reference/citeOptions';
import type { DocPub } from '../reference/docPub';
import { formatSuffix } from './formatSuffix';

/** A citation as short text, piece by piece. */
export interface CitationParts {
  prefix: string;
  /** Who wrote the work, else its title. */
  author: string;
  authorSuppressed: boolean;
  year: string;
  /** With its label: "page 12". */
  locator: string;
  suffix: string;
}

export const getCitationParts = (pub: DocPub): CitationParts => ({
  prefix: '',
  author: formatAuthors(pub, { etAl: true, output: 'last', othersString: 'et al.' }),
  authorSuppressed: false,
  year: formatYear(pub),
  locator: '',
  suffix: '',
  ...writeCiteOptions('parts', pub._cite_options),
});

/** The short citation as text: "see Smith 2020, page 12". `work` stands in the place of author and year. */
export function joinCitationParts(
  { prefix, author, authorSuppressed, year, locator, suffix }: CitationParts,
  work = authorSuppressed ? year : `${author} ${year}`,
): string {
  return (prefix && `${prefix} `) + work + (locator && `, ${locator}`) + formatSuffix(suffix);
}
