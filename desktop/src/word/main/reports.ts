import { cancelSearchAction } from '../../search/common/actions';
import type { AppStore } from '../../store/common/createAppStore';
import { updateConnectionStatusAction } from '../../view/common/actions';
import { getConnectionStatus } from '../../view/common/selectors';
import { showModalAction } from '../../window/common/actions';

type Store = Pick<AppStore, 'dispatch' | 'getState'>;

/** Tells the user what went wrong, by the key of its phrase. Only an unexpected error offers the log. */
export function showTextError({ dispatch }: Store, messageKey: string, hideSearchBox: boolean): void {
  const showLogFileButton = messageKey === 'unexpected_error';
  dispatch(showModalAction({ type: 'TEXT_ERROR', messageKey, showLogFileButton }));
  if (hideSearchBox) dispatch(cancelSearchAction());
}

/** A request about a document shows that Word runs and has one open. */
export function markWordConnected({ dispatch, getState }: Store): void {
  const { documentOpen, wordRunning } = getConnectionStatus(getState());
  if (!documentOpen || !wordRunning) {
    dispatch(updateConnectionStatusAction({ documentOpen: true, wordRunning: true }));
  }
}
