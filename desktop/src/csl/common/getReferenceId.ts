import type { DocPub } from '@reflorium/shared';

/**
 * What all copies of a reference in the document have in common. The processor keeps references in plain objects, where
 * an id such as "constructor" means something else.
 */
export const getReferenceId = ({ source_id, _id = '' }: DocPub): string => `id ${source_id || _id}`;
