import type { RootState } from '../../store/common/rootReducer';

export const getConversion = (state: RootState) => state.conversion;
