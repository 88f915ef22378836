import { isObject, readText } from '@reflorium/shared';
import type { ApiClient } from '../../api/common/ApiClient';
import { assertUnreachable } from '../../utils/common/assertUnreachable';
import type { LookupHit, LookupType } from '../common/state';

const members = [
  ...['id', 'first', 'last', 'initials', 'formatted', 'collective'],
  ...['title', 'abbr', 'short', 'name', 'address'],
];

/** What a suggestion says in words. One that says nothing is none. */
function readHit(hit: object, type: LookupType): LookupHit[] {
  const texts = members.flatMap((name) => {
    const text = readText(Reflect.get(hit, name));
    return text ? [[name, text]] : [];
  });
  return texts.length > 0 ? [{ ...Object.fromEntries(texts), type }] : [];
}

/** What the service suggests for a text. A lookup that fails has no suggestions. */
export async function getLookup(client: ApiClient, type: LookupType, query: string): Promise<LookupHit[]> {
  const answer = client.getSuccessJsonOrNull(await client.get(`lookup/${type}`, { q: query }));
  switch (type) {
    case 'author':
    case 'journal':
    case 'publisher':
      if (!isObject(answer) || !Array.isArray(answer.hits)) return [];
      return answer.hits.filter(isObject).flatMap((hit) => readHit(hit, type));
    default:
      return assertUnreachable(type, (unknown) => `getLookup: Unknown lookupType "${unknown}"`, []);
  }
}
