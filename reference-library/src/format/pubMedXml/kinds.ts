import type { Pub } from '@reflorium/shared';
import { textIn } from '../reader/xmlText';
import type { Draft, Finder } from './draft';

/** What PubMed calls an article, and the kind that it makes. Of several, the kind that stands first below counts. */
const kindNames = [
  [/^review/i, 'Review'],
  [/^news/i, 'News'],
  [/erratum/i, ''],
  [/comment/i, 'Commentary'],
  [/retracted/i, 'Retracted'],
] as const;

const kinds = ['Retracted', 'Review', 'Commentary', 'News'];

const preprintServers: readonly (readonly [name: RegExp, names: Pick<Pub, 'journal' | 'journalfull'>])[] = [
  [/biorxiv/i, { journal: 'bioRxiv', journalfull: 'bioRxiv: the preprint server for biology' }],
  [/medrxiv/i, { journal: 'medRxiv', journalfull: 'medRxiv: the preprint server for health sciences' }],
  [/arxiv/i, {}],
  [/res sq/i, { journal: 'Res Sq', journalfull: 'Research Square' }],
];

export function fixPubtypes(record: Draft, find: Finder): void {
  const names = find('Article PublicationTypeList PublicationType').map(textIn);
  const found = names
    .filter((name) => !/journal article/i.test(name))
    .map((name) => kindNames.find(([pattern]) => pattern.test(name))?.[1]);
  const kind = kinds.find((name) => found.some((other) => other === name));
  record.kind = kind && kind !== 'Retracted' ? kind : 'Research Article';
  const server = preprintServers.find(([name]) => name.test(record.journal ?? ''));
  record.pubtype = server ? 'RF_PREPRINT' : 'RF_ARTICLE';
  Object.assign(record, server?.[1]);
}
