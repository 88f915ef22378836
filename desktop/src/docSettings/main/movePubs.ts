import { call, put, type SagaGenerator } from 'typed-redux-saga';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { logger } from '../../logger/common/logger';
import { addNotificationAction, removeNotificationsByTypeAction } from '../../notifications/common/actions';
import { setLibraryCollectionsAction } from '../../search/common/actions';
import type { Collection } from '../../search/common/state';
import { setLoading, type Worker } from '../../store/main/runWorkflows';
import type { Services } from '../../store/main/services';
import { requestSync } from '../../sync/main/requestSync';

/** Seconds for which the outcome is shown. */
const SHOWN = 3;

export const loadLibraryCollections: Worker<'LOAD_LIBRARY_COLLECTIONS'> = function* (_action, { docPubs }) {
  yield* put(setLibraryCollectionsAction(docPubs.getLibraryCollections()));
};

function* moveAll(collections: readonly Collection[], { trackEvent, word }: Services): SagaGenerator<void> {
  const document = word.getCurrentDocProcessor();
  if (!(yield* call(document.hasCompleteClusters))) {
    yield* put(addNotificationAction({ type: 'DOC_SETTINGS_NO_REFERENCES' }, SHOWN));
    return;
  }
  const idsOf = (type: Collection['collectionType']) =>
    collections.filter(({ collectionType }) => collectionType === type).map(({ _id }) => _id);
  const total = yield* call(document.moveTo, { folders: idsOf('folder'), labels: idsOf('label') });
  trackEvent('add-remove-from-collection:document-settings-dialog');
  yield* requestSync();
  yield* put(addNotificationAction({ type: 'DOC_SETTINGS_REFERENCES_MOVED', params: { total } }, SHOWN));
}

/** Files all references of the document in the library, which takes in those that it lacks. */
export const movePubs: Worker<'MOVE_PUBS'> = function* ({ payload: { collections } }, services) {
  yield* put(
    removeNotificationsByTypeAction([
      'DOC_SETTINGS_NO_REFERENCES',
      'DOC_SETTINGS_REFERENCES_MOVED',
      'DOC_SETTINGS_REFERENCES_MOVED_ERROR',
    ]),
  );
  yield* setLoading('MAIN', true);
  try {
    yield* call(moveAll, collections, services);
  } catch (error) {
    logger.log.error('[MOVE TO COLLECTION] Could not move to selected collections.', error);
    logToBugsnag(error);
    yield* put(addNotificationAction({ type: 'DOC_SETTINGS_REFERENCES_MOVED_ERROR' }, SHOWN));
  }
  yield* setLoading('MAIN', false);
};
