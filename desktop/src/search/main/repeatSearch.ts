import type { AppStore } from '../../entry/common/createAppStore';
import { searchDocumentAction } from '../common/actions';
import { getSearchQuery } from '../common/selectors';

/** Searches once more for what the user has typed, when more or less is known of the document than before. */
export function repeatSearch({ dispatch, getState }: Pick<AppStore, 'dispatch' | 'getState'>): void {
  const query = getSearchQuery(getState());
  if (query) dispatch(searchDocumentAction(query, 1));
}
