import type { Pub } from '@reflorium/shared';
import { textIn } from '../reader/xmlText';
import type { Draft, Finder } from './draft';

/** The kinds of articles by PubMed's names for them. If an article has several names, the first match here counts. */
const kinds = [
  [/retracted/i, 'Research Article'],
  [/^review/i, 'Review'],
  [/comment/i, 'Commentary'],
  [/^news/i, 'News'],
] as const;

/** Preprint servers by their short names, and the names under which they are stored. */
const preprintServers: readonly (readonly [name: RegExp, names: Pick<Pub, 'journal' | 'journalfull'>])[] = [
  [/biorxiv/i, { journal: 'bioRxiv', journalfull: 'bioRxiv: the preprint server for biology' }],
  [/medrxiv/i, { journal: 'medRxiv', journalfull: 'medRxiv: the preprint server for health sciences' }],
  [/arxiv/i, {}],
  [/res sq/i, { journal: 'Res Sq', journalfull: 'Research Square' }],
];

export function fixPubtypes(record: Draft, find: Finder): void {
  const names = find('Article PublicationTypeList PublicationType').map(textIn);
  record.kind = kinds.find(([name]) => names.some((one) => name.test(one)))?.[1] ?? 'Research Article';
  const server = preprintServers.find(([name]) => name.test(record.journal ?? ''));
  record.pubtype = server ? 'RF_PREPRINT' : 'RF_ARTICLE';
  Object.assign(record, server?.[1]);
}
