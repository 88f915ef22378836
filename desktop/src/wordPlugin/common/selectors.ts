import type { RootState } from '../../entry/common/rootReducer';

export const getWordStatus = (state: RootState) => state.wordPlugin.wordStatus;
