import type { Pub } from '@reflorium/shared';

/** The keys by which records of the same work find each other, in the form in which they are compared. */
export function identityKeys(record: Pub): string[] {
  return [...new Set((record.id_list ?? []).map(cleanIdentityKey))];
}

export function cleanIdentityKey(key: string): string {
  const trimmed = key.trim();
  return trimmed.startsWith('doi:') ? trimmed.toLowerCase() : trimmed;
}
