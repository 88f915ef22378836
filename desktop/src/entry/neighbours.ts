import type { AppStore } from '../store/common/createAppStore';
import type { Services } from '../store/main/services';
import { createServicesWithoutWord } from '../word/main/withoutWord';

/** The parts of the program that are built beside its shell, as the shell sees them. */
export type Neighbours = Pick<Services, 'cancelSync' | 'word'>;

/** What stands in for each neighbour until it is there. */
export const createNeighbours = (store: AppStore): Neighbours => ({
  word: createServicesWithoutWord(store),
  cancelSync() {},
});
