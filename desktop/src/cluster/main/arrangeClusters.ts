import type { Cluster } from './types';

/** Fields that touch each other become one: the first takes the references of those behind it. */
export function mergeAdjacentClusters<C extends Cluster>(clusters: readonly C[]): readonly C[] {
  let first: C | undefined;
  let previousEnd: string | undefined;
  for (const cluster of clusters) {
    const { start, end } = cluster.getFieldPosition();
    if (first && start === previousEnd) first.mergeWith(cluster);
    else first = cluster;
    previousEnd = end;
  }
  return clusters;
}

/** What is to be done with each field of a document. */
export function partitionClusters<C extends Cluster>(clusters: readonly C[]) {
  const intact = clusters.filter(({ isCorrupt }) => !isCorrupt);
  return {
    corrupt: clusters.filter(({ isCorrupt }) => isCorrupt),
    forRemoval: intact.filter(({ shouldBeRemoved }) => shouldBeRemoved),
    good: intact.filter(({ shouldBeRemoved }) => !shouldBeRemoved),
  };
}
