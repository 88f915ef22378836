import { host } from '../../host';

const key = 'gdriveSync';

/**
 * The MD5 of each attachment's file when this computer and the drive last had the same. It belongs to this computer, so
 * it lies in the browser's own storage and not with the user's settings.
 */
export async function loadAgreements(): Promise<Map<string, string> | undefined> {
  const storage = host.globalScope.chrome?.storage?.local;
  if (!storage) return undefined;
  const stored = await new Promise<Record<string, unknown> | undefined>((resolve) => {
    storage.get(key, (found) => resolve(found?.[key]));
  });
  return new Map(Object.entries((stored?.agreed ?? {}) as Record<string, string>));
}

export const saveAgreements = (agreed: ReadonlyMap<string, string>): Promise<void> =>
  new Promise((resolve) => {
    const storage = host.globalScope.chrome?.storage?.local;
    if (storage) storage.set({ [key]: { agreed: Object.fromEntries(agreed) } }, () => resolve());
    else resolve();
  });
