import { formatAuthorYear, formatYear, yearOf } from '../labels/labels';
import type { DocPub } from '../reference/docPub';

/** A citation as short text, piece by piece. */
export interface CitationParts {
  prefix: string;
  /** Who wrote the work, else its title. Never with the year. */
  author: string;
  authorSuppressed: boolean;
  year: string;
  /** With its label: "page 12". */
  locator: string;
  suffix: string;
}

/** The label of a reference without the year at its end. A title may begin with the same number. */
export function formatAuthorLabel(pub: DocPub): string {
  const label = formatAuthorYear(pub).trim();
  const year = ` ${yearOf(pub)}`;
  return (label.endsWith(year) ? label.slice(0, -year.length) : label).trim();
}

export function getCitationParts(pub: DocPub): CitationParts {
  const {
    prefix = '',
    suffix = '',
    locator = '',
    locator_label: label = '',
    no_author,
  } = pub._cite_options ?? {};
  return {
    prefix,
    author: formatAuthorLabel(pub),
    authorSuppressed: Boolean(no_author),
    year: formatYear(pub),
    locator: label && locator ? `${label.toLowerCase()} ${locator}` : '',
    suffix,
  };
}
