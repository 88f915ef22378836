import type { AppStore } from '../../entry/common/createAppStore';
import { cancelSearchAction } from '../../search/common/actions';
import { updateConnectionStatusAction } from '../../view/common/actions';
import { getConnectionStatus } from '../../view/common/selectors';
import { showTextError } from '../../window/main/showTextError';

type Store = Pick<AppStore, 'dispatch' | 'getState'>;

/** Tells the user what went wrong in Word, by the key of its phrase, in place of the citation dialog if that is to go. */
export function showWordError(store: Store, messageKey: string, hideSearchBox: boolean): void {
  showTextError(store, messageKey);
  if (hideSearchBox) store.dispatch(cancelSearchAction());
}

/** A request about a document shows that Word runs and has one open. */
export function markWordConnected({ dispatch, getState }: Store): void {
  const { documentOpen, wordRunning } = getConnectionStatus(getState());
  if (!documentOpen || !wordRunning) {
    dispatch(updateConnectionStatusAction({ documentOpen: true, wordRunning: true }));
  }
}
