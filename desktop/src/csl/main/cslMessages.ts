import type { ClusterForCsl, CslLocale, CslStyle } from '../common/types';

/** Asks for the whole document, formatted. */
export interface CiteRequest {
  type: 'cite';
  docId: string;
  style: CslStyle;
  /** The document's own, and the main one of its language where that is another. */
  locales: readonly CslLocale[];
  includeDOI: boolean;
  /** All of the document's citations in their order. */
  clustersForCsl: readonly ClusterForCsl[];
  /** The citations whose references have changed since Word has last stored them. Null when there are none. */
  changedClusterIds: readonly string[] | null;
}

/** Forgets what was kept of a document that has been closed. */
export interface DestroyRequest {
  type: 'destroyDocCiteEngine';
  docId: string;
}

export type CslWorkerRequest = CiteRequest | DestroyRequest;
