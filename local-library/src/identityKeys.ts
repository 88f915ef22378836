import { collectIdList, sha1 } from '@reflorium/reference-library';
import type { Pub } from '@reflorium/shared';

const hashOfNothing = 'da39a3ee5e6b4b0d3255bfef95601890afd80709';

/** The keys by which records of the same work find each other, in the form in which they are compared. */
export function identityKeys(record: Pub): string[] {
  try {
    const keys = record.id_list?.length ? record.id_list : buildKeys(record);
    return [...new Set(keys.map(cleanKey))];
  } catch {
    // Other clients have stored texts where lists belong. Such a record is kept all the same, only without keys.
    return [];
  }
}

function buildKeys(record: Pub): string[] {
  const hash = record.sha1 === undefined ? sha1(record) : hashOfNothing;
  return [...(hash === hashOfNothing ? [] : [`sha1:${hash}`]), ...collectIdList(record)];
}

function cleanKey(key: string): string {
  const trimmed = key.trim();
  return trimmed.startsWith('doi:') ? trimmed.toLowerCase() : trimmed;
}
