import { Cluster, type ClusterReferences, isCitedAlike, NEW_CLUSTER_ID } from '../../../cluster/main/Cluster';
import type { ClusterRecord } from '../../../wordWire/common/wordRequest';
import type { DocumentReferences } from '../references/documentReferences';
import type { WordFields } from '../typed/wordFields';
import type { DocumentAction } from './documentAction';

interface KnownDocument extends ClusterReferences {
  readonly references: DocumentReferences;
  readonly fields: WordFields;
}

/**
 * Uses the references that the document knows from an earlier action, unless the citation has changed since. `isCurrent`
 * means that the dialog edits this citation.
 */
function useKnownReferences(
  cluster: Cluster,
  { references, fields }: KnownDocument,
  isCurrent: boolean,
): void {
  const { clusterId, citations } = cluster;
  if (!references.has(clusterId)) return;
  // After an undo, or if another version of the citation was pasted, the field has other data now.
  const held = fields.getData(clusterId);
  const hasOtherData = held.some(({ _cite_options }, at) => !isCitedAlike(_cite_options, citations[at]));
  if (hasOtherData && !isCurrent) return;
  const known = references.getByClusterId(clusterId);
  const isSame = cluster.pubsMatchCitations(known);
  // The edited citation's references came before the list. Their ids may have been changed here since.
  if (!isSame && !(isCurrent && known.length === citations.length)) return;
  cluster.json = known;
  if (!isSame) cluster.linkCitationsToPubs(citations);
  cluster.sendFullUpdate = references.isUnsent(clusterId);
}

/** Fills an action with the citations of Word's list. */
export function populateClusters(
  action: DocumentAction,
  records: readonly ClusterRecord[],
  document: KnownDocument,
): void {
  action.clusters.clear();
  action.newClusterId = '';
  for (const record of records) {
    const isNew = record.clusterId === NEW_CLUSTER_ID;
    const cluster = new Cluster(record, document);
    const { clusterId } = cluster;
    if (action.endNoteRecords !== undefined) cluster.conversionType = 'endNote';
    if (isNew) {
      action.newClusterId = clusterId;
      action.currentClusterId = clusterId;
    }
    if (!cluster.isCorrupt && !cluster.conversionType) {
      useKnownReferences(cluster, document, clusterId === action.currentClusterId);
    }
    // Citations without text are removed, except those of other programs, which may only add a work to the
    // bibliography.
    if (!record.text && !isNew && !cluster.conversionType) cluster.setShouldBeRemoved();
    action.clusters.set(clusterId, cluster);
  }
}
