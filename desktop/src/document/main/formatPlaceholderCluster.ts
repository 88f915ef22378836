import { type DocPub, getCitationParts, joinCitationParts } from '@reflorium/shared';

/** What stands in the document until the user has it formatted. */
export const formatPlaceholderCluster = (pubs: readonly DocPub[]): string =>
  `(${pubs.map((pub) => joinCitationParts(getCitationParts(pub))).join('; ')})`;
