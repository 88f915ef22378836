import type { RootState } from '../../entry/common/rootReducer';

export const getConversion = (state: RootState) => state.conversion;
