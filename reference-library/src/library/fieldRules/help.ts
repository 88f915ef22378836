import { type FieldName, type PubTypeId, pubTypeIds } from '@reflorium/shared';

/** What the editor says about a field where a type has words of its own for it. */
export const typeFieldHelp = Object.fromEntries(pubTypeIds.map((id) => [id, {}])) as Record<
  PubTypeId,
  Partial<Record<FieldName, string>>
>;
