import type { AppStore } from '../store/common/createAppStore';
import type { Services } from '../store/main/services';
import { createServicesWithoutWord } from '../word/main/withoutWord';

/** The parts of the program that are built beside its shell, as the shell sees them. */
export interface Neighbours extends Pick<Services, 'cancelSync' | 'word'> {
  /** The list of citation styles on this computer; null when there is none. */
  readStyleList(custom: boolean, location: 'local' | 'bundled'): Promise<unknown>;
}

/** What stands in for each neighbour until it is there. */
export const createNeighbours = (store: AppStore): Neighbours => ({
  word: createServicesWithoutWord(store),
  cancelSync() {},
  readStyleList: async () => null,
});
