import type { RootState } from '../../entry/common/rootReducer';

export const getScreenMaxAvailableWidth = (state: RootState) => state.screen.maxAvailableWidth;
