import { type DocPub, formatSuffix, getCitationParts } from '@reflorium/shared';

function formatCitation(pub: DocPub): string {
  const { prefix, author, authorSuppressed, year, locator, suffix } = getCitationParts(pub);
  const core = authorSuppressed ? year : `${author} ${year}`;
  const place = locator && `, ${locator}`;
  return (prefix && `${prefix} `) + core + place + formatSuffix(suffix);
}

/** What stands in the document until the user has it formatted. */
export const formatPlaceholderCluster = (pubs: readonly DocPub[]): string =>
  `(${pubs.map(formatCitation).join('; ')})`;
