import { createHash } from 'node:crypto';
import type { SyncOverrides } from '@reflorium/local-library';
import { canonicalText } from '@reflorium/shared';
import { apiUrl } from '../../environment/common/environment';
import type { LocalSettings } from '../../localSettings/common/getDefaultSettings';

interface OverrideServices {
  fetch: SyncOverrides['fetch'];
  /** Asked for on every reading of the clock, since a sync may correct it. */
  getSettings(): Pick<LocalSettings, 'timestamp_offset'>;
}

/** What the local library takes from the program in place of its own defaults. */
export const createSyncOverrides = ({ fetch, getSettings }: OverrideServices): SyncOverrides => ({
  getUrlBase: () => apiUrl,
  getTimestamp: () => Date.now() / 1000 - getSettings().timestamp_offset,
  fetch,
  // A comparison hashes the whole library. This is much faster than what pages have for it.
  objectHash: (value) => createHash('md5').update(canonicalText(value)).digest('base64'),
});
