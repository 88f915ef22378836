import { sleep } from '@reflorium/shared';
import { getSession } from '../../auth/common/selectors';
import { logger } from '../../logger/common/logger';
import type { AppStore } from '../../store/common/createAppStore';
import type { StyleStore } from './styleStore';

const CUSTOM_STYLE_LIST_LIMIT = 1000;
const CUSTOM_STYLE_RETRY_DELAY = 30_000;
const retries = 3;

interface Services {
  store: AppStore;
  styleStore: StyleStore;
}

/** Keeps the styles that the user made on the service here too, for use offline. */
export async function refreshCustomStyles({ store, styleStore }: Services): Promise<void> {
  const findSession = () => getSession(store.getState());
  // The user may be about to sign in.
  for (let retry = 0; !findSession() && retry < retries; retry++) await sleep(CUSTOM_STYLE_RETRY_DELAY);
  const session = findSession();
  if (session?.mode !== 'signed-in') return;

  const [list, installedIds] = await Promise.all([
    styleStore.getCustomStyles(session.api_key, CUSTOM_STYLE_LIST_LIMIT),
    styleStore.readStyleIds(true, 'local'),
  ]);
  const styles = list?.styles[0];
  if (!list || !styles) return logger.log.error('[INSTALLER] Could not get custom styles');
  if (!installedIds) return logger.log.info('[INSTALLER] Could not get installed custom style IDs');
  logger.log.info('[INSTALLER] Updating custom styles');
  const ids = styles.map(({ _id }) => _id);
  const newIds = ids.filter((id) => !installedIds.includes(id));
  await styleStore.downloadStyles(newIds, session.api_key);
  // The user may have signed out meanwhile.
  if (findSession() !== session) return styleStore.deleteCustomStyles();
  for (const id of installedIds) if (!ids.includes(id)) await styleStore.deleteLocalStyle(id, true);
  await styleStore.writeStyleList(list, true);
}
