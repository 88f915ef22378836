import { call, delay, put, race, type SagaGenerator, select, take } from 'typed-redux-saga';
import type { RootState } from '../../entry/common/rootReducer';
import type { Services } from '../../store/main/services';
import { setLoading } from '../../window/main/setLoading';
import { callSyncAction, syncFinishedAction } from '../common/actions';

/** A user who is leaving doesn't wait longer. */
const LAST_SYNC_LIMIT = 5000;

/** The cycle that goes on may have read the library before the last edit. Then another one follows it. */
function* runLastCycle(): SagaGenerator<void> {
  const isSyncing = yield* select((state: RootState) => state.sync.syncInProgress);
  yield* put(callSyncAction());
  for (let cycles = isSyncing ? 2 : 1; cycles > 0; cycles--) yield* take(syncFinishedAction.type);
}

/** Sends what the service has not got yet, if that can be done in a few seconds. Whether it has everything now. */
export function* sendRest({ libraryModel }: Pick<Services, 'libraryModel'>): SagaGenerator<boolean> {
  if (!libraryModel.hasUnsent()) return true;
  yield* setLoading('MAIN', true);
  yield* race({ ended: call(runLastCycle), late: delay(LAST_SYNC_LIMIT) });
  yield* setLoading('MAIN', false);
  return !libraryModel.hasUnsent();
}
