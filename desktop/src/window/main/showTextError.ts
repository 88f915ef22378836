import type { AppStore } from '../../entry/common/createAppStore';
import { showModalAction } from '../common/actions';

/** Tells the user what went wrong, by the key of its phrase. Only an unexpected error offers the log. */
export function showTextError({ dispatch }: Pick<AppStore, 'dispatch'>, messageKey: string): void {
  const showLogFileButton = messageKey === 'unexpected_error';
  dispatch(showModalAction({ type: 'TEXT_ERROR', messageKey, showLogFileButton }));
}
