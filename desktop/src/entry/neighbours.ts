import type { AuthInfo } from 'electron';
import { logger } from '../logger/common/logger';
import type { ProxyCredentials } from '../proxy/common/ProxyCredentialsReply';
import type { AppStore } from '../store/common/createAppStore';
import type { Services } from '../store/main/services';
import { createServicesWithoutWord } from '../word/main/withoutWord';

/** The parts of the program that are built beside its shell, as the shell sees them. */
export interface Neighbours extends Pick<Services, 'markLaunchComplete' | 'trackEvent' | 'word'> {
  updater: Record<'applyUpdate' | 'cancelDownload' | 'downloadUpdate', () => void>;
  /** The list of citation styles on this computer; null when there is none. */
  readStyleList(custom: boolean, location: 'local' | 'bundled'): Promise<unknown>;
  openWebappWindow(): void;
  askProxyCredentials(proxy: Pick<AuthInfo, 'host' | 'port'>): Promise<ProxyCredentials | undefined>;
}

const missing = (part: string) => () => logger.log.verbose('[ELECTRON] This version has no', part);

/** What stands in for each neighbour until it is there. */
export const createNeighbours = (store: AppStore): Neighbours => ({
  word: createServicesWithoutWord(store),
  markLaunchComplete() {},
  trackEvent() {},
  updater: {
    applyUpdate: missing('updater'),
    cancelDownload: missing('updater'),
    downloadUpdate: missing('updater'),
  },
  readStyleList: async () => null,
  openWebappWindow: missing('web application window'),
  askProxyCredentials: async () => undefined,
});
