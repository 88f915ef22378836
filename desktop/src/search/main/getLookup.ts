import { isObject } from '@reflorium/shared';
import type { ApiClient } from '../../api/common/ApiClient';
import { assertUnreachable } from '../../utils/common/assertUnreachable';
import type { LookupHit, LookupType } from '../common/state';

/** What the service suggests for a text. A lookup that fails has no suggestions. */
export async function getLookup(client: ApiClient, type: LookupType, query: string): Promise<LookupHit[]> {
  const answer = client.getSuccessJsonOrNull(await client.get(`lookup/${type}`, { q: query }));
  switch (type) {
    case 'author':
    case 'journal':
    case 'publisher':
      if (!isObject(answer) || !Array.isArray(answer.hits)) return [];
      return answer.hits.filter(isObject).map((hit) => ({ ...hit, type }));
    default:
      return assertUnreachable(type, (unknown) => `getLookup: Unknown lookupType "${unknown}"`, []);
  }
}
