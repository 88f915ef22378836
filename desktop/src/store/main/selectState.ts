import { select } from 'typed-redux-saga';
import type { RootState } from '../../entry/common/rootReducer';

/** Returns the whole state. */
export const selectState = () => select((state: RootState) => state);
