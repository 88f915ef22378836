import { put, type SagaGenerator, select } from 'typed-redux-saga';
import { isAnonymousMode } from '../../auth/common/selectors';
import type { RootState } from '../../store/common/rootReducer';
import { callSyncAction } from '../common/actions';

/** Sends the library's changes to the service, if the user has an account there. */
export function* requestSync(): SagaGenerator<void> {
  const isAnonymous = yield* select((state: RootState) => isAnonymousMode(state));
  if (!isAnonymous) yield* put(callSyncAction());
}
