import { Cluster, type ClusterReferences, NEW_CLUSTER_ID } from '../../../cluster/main/Cluster';
import type { ClusterRecord } from '../../../wordWire/common/wordRequest';
import type { DocumentReferences } from '../references/documentReferences';
import type { DocumentAction } from './documentAction';

/**
 * Uses the references that the document knows from an earlier action, unless the citation has changed since. `isCurrent`
 * means that the dialog edits this citation.
 */
function useKnownReferences(cluster: Cluster, references: DocumentReferences, isCurrent: boolean): void {
  const { clusterId, citations } = cluster;
  if (!references.has(clusterId)) return;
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
  document: ClusterReferences & { readonly references: DocumentReferences },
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
      useKnownReferences(cluster, document.references, clusterId === action.currentClusterId);
    }
    // Citations without text are removed, except those of other programs, which may only add a work to the
    // bibliography.
    if (!record.text && !isNew && !cluster.conversionType) cluster.setShouldBeRemoved();
    action.clusters.set(clusterId, cluster);
  }
}
