import type { ClusterCondition } from './types';

interface PlacedCluster extends ClusterCondition {
  readonly json: readonly unknown[] | '';
  /** 0 in the text; each note counts its positions by itself. */
  readonly note_index: number;
  getFieldPosition(): { start: string; end: string };
  mergeWith(next: this): boolean;
}

/**
 * Fields that touch each other become one: the first takes the references of those behind it. Fields that are to go, or
 * whose references aren't known, take no part.
 */
export function mergeAdjacentClusters<C extends PlacedCluster>(clusters: readonly C[]): readonly C[] {
  let first: C | undefined;
  let previousEnd: string | undefined;
  for (const cluster of clusters) {
    if (cluster.shouldBeRemoved || (!cluster.json && !cluster.isCorrupt)) continue;
    const { start, end } = cluster.getFieldPosition();
    const touches = first?.note_index === cluster.note_index && start === previousEnd;
    if (!touches || !first?.mergeWith(cluster)) first = cluster;
    previousEnd = end;
  }
  return clusters;
}

/** What is to be done with each field of a document. */
export function partitionClusters<C extends ClusterCondition>(clusters: readonly C[]) {
  const intact = clusters.filter(({ isCorrupt }) => !isCorrupt);
  return {
    corrupt: clusters.filter(({ isCorrupt }) => isCorrupt),
    forRemoval: intact.filter(({ shouldBeRemoved }) => shouldBeRemoved),
    good: intact.filter(({ shouldBeRemoved }) => !shouldBeRemoved),
  };
}
