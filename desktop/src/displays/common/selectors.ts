import type { RootState } from '../../store/common/rootReducer';

export const getScreenMaxAvailableWidth = (state: RootState) => state.screen.maxAvailableWidth;
