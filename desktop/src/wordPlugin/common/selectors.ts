import type { RootState } from '../../store/common/rootReducer';

export const getWordStatus = (state: RootState) => state.wordPlugin.wordStatus;
