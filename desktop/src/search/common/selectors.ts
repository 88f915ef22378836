import type { RootState } from '../../entry/common/rootReducer';

export const getSearchResults = (state: RootState) => state.search.results;
export const getSearchQuery = (state: RootState) => state.search.query;
export const getSearchPage = (state: RootState) => state.search.page;
