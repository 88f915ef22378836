import { DocProcessorError } from '../../errors/common/namedErrors';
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

/** Tells the user that Word has not taken what was ready for it. */
export function showNotFetched({ dispatch }: Pick<Store, 'dispatch'>, error: unknown): void {
  dispatch(
    showModalAction(
      error instanceof DocProcessorError
        ? { type: 'TIMEOUT_ERROR' }
        : { type: 'TEXT_ERROR', messageKey: 'word_not_running_error' },
    ),
  );
}

/** A request about a document shows that Word runs and has one open. */
export function markWordConnected({ dispatch, getState }: Store): void {
  const { documentOpen, wordRunning } = getConnectionStatus(getState());
  if (!documentOpen || !wordRunning) {
    dispatch(updateConnectionStatusAction({ documentOpen: true, wordRunning: true }));
  }
}
