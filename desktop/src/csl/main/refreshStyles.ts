import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { CitationStylesError } from '../../errors/common/namedErrors';
import { logger } from '../../logger/common/logger';
import type { LocaleStore } from './localeStore';
import { parallelDownloads, type StyleStore } from './styleStore';

const tag = '[CITATION STYLES]';

/** More styles than there are. */
const noLimit = 15_000;

export interface CslStores {
  styleStore: StyleStore;
  localeStore: LocaleStore;
}

/** Styles that the service has dropped are dropped here too. Gives the ids of those that are still to come. */
async function downloadCommonStyles({ styleStore }: CslStores, ids: readonly string[]): Promise<string[]> {
  if (ids.length === 0) return [];
  logger.log.info(`${tag} Updating styles from API`);
  return styleStore.downloadStyles(ids, { deleteOn404: true });
}

/** The list comes last, with all its styles there. What the service holds back is left to the next check. */
async function renewFromService(stores: CslStores, allIds: readonly string[]): Promise<void> {
  const { styleStore } = stores;
  logger.log.info(`${tag} Updating style list from API`);
  const list = await styleStore.getStyles(noLimit);
  if (!list?.styles[0]?.length) return;
  const { timestamp } = list;
  const pending = await styleStore.readPendingStyles();
  const goesOn = pending?.timestamp === timestamp;
  const ids = goesOn ? pending.ids : allIds;
  const left = await downloadCommonStyles(stores, ids);
  // A few that the service fails over each time must not keep all others from the user.
  const givenUp = goesOn && left.length === ids.length && left.length <= parallelDownloads;
  if (left.length > 0 && !givenUp) return styleStore.writePendingStyles({ timestamp, ids: left });
  await styleStore.writeStyleList(list);
  await styleStore.writePendingStyles(null);
}

/** Lets work go on by itself. */
function start(...work: Promise<unknown>[]): void {
  for (const one of work) one.catch(logToBugsnag);
}

/**
 * Brings the local styles, their list and the locales up to date, from the program's own files or from the service,
 * whichever are newer.
 */
export async function refreshStyles(stores: CslStores): Promise<void> {
  const { styleStore, localeStore } = stores;
  const answer = styleStore.getStyles(0);
  const [bundled, local] = await Promise.all([
    styleStore.readStyleList(false, 'bundled'),
    styleStore.readStyleList(false, 'local', true),
  ]);
  // On the first start there are styles to choose from at once, however long the service takes.
  if (bundled && !local) await styleStore.writeStyleList({ ...bundled, timestamp: 0 });
  const latest = await answer;
  if (!bundled) logToBugsnag(new CitationStylesError('Could not read bundled style list'));
  if (!latest) logger.log.error(`${tag} Could not get new style timestamp`);
  const latestTime = latest?.timestamp ?? 0;
  const bundledTime = bundled?.timestamp ?? 0;
  const localTime = local?.timestamp ?? 0;
  if (localTime >= bundledTime && localTime >= latestTime) {
    logger.log.info(`${tag} Already have latest styles and locales`);
    return;
  }

  const bundledIds = (await styleStore.readStyleIds(false, 'bundled')) ?? [];
  const localIds = (await styleStore.readStyleIds(false, 'local')) ?? [];
  const isBundled = new Set(bundledIds);
  const added = localIds.filter((id) => !isBundled.has(id));
  if (bundled && bundledTime >= latestTime) {
    start(
      // The list comes last: a run that is cut short begins anew with the next check.
      styleStore.copyBundledStyles(bundledIds).then(() => styleStore.writeStyleList(bundled)),
      localeStore.updateLocalesFromBundle(),
      downloadCommonStyles(stores, added),
    );
  } else {
    start(renewFromService(stores, [...bundledIds, ...added]), localeStore.updateLocalesFromApi());
  }
}
