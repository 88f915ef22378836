import type { DocPub, OnlinePub } from '@reflorium/shared';
import { defineReducer } from '../../store/common/defineReducer';

export type LookupType = 'author' | 'journal' | 'publisher';

/** A suggestion of the metadata search service, with the kind of lookup that found it. */
export interface LookupHit {
  type: LookupType;
  [member: string]: unknown;
}

/** A folder or label of the library. */
export interface Collection {
  _id: string;
  collectionType: 'folder' | 'label' | 'library';
  [member: string]: unknown;
}

export interface SearchStatus {
  code: 'idle' | 'search-document' | 'search-advanced' | 'search-lookup' | 'done' | 'error';
  /** The text shown with it. */
  msg: string;
}

export interface SearchState {
  query: string;
  activeChannelIndex: number;
  /** The page of results last asked for, from 1; 0 before the first search. */
  page: number;
  hasMore: boolean;
  docResults: DocPub[];
  results: OnlinePub[];
  lookupResults: LookupHit[];
  libraryCollections: Collection[];
  status: SearchStatus;
}

const initialState: SearchState = {
  query: '',
  activeChannelIndex: 0,
  page: 0,
  hasMore: false,
  docResults: [],
  results: [],
  lookupResults: [],
  libraryCollections: [],
  status: { code: 'idle', msg: '' },
};

export const search = defineReducer(initialState, {
  SET_SEARCH_PARAMS: (state, params) => ({ ...state, ...params }),
  SET_SEARCH_RESULTS: (state, results) => ({ ...state, ...results }),
  SET_SEARCH_STATUS: (state, status) => ({ ...state, status }),
  SET_ACTIVE_CHANNEL: (state, { activeChannelIndex }) => ({
    ...state,
    activeChannelIndex,
    docResults: [],
    results: [],
  }),
  CLEAR_SEARCH_RESULTS: (state) => ({
    ...state,
    docResults: [],
    results: [],
    status: initialState.status,
    hasMore: false,
  }),
  SET_LOOKUP_RESULTS: (state, { lookupResults, status }) => ({ ...state, lookupResults, status }),
  CLEAR_LOOKUP_RESULTS: (state) => ({ ...state, lookupResults: [] }),
  SET_LIBRARY_COLLECTIONS: (state, { collections }) => ({ ...state, libraryCollections: collections }),
  CLEAR_CLUSTER: () => initialState,
});
