import { writeFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { call, put, type SagaGenerator } from 'typed-redux-saga';
import { logger } from '../../logger/common/logger';
import { addNotificationAction, removeNotificationsByTypeAction } from '../../notifications/common/actions';
import { setLoading, type Worker } from '../../store/main/runWorkflows';
import type { Services } from '../../store/main/services';
import type { ExportFormat } from '../common/actions';

/** Seconds for which the outcome is shown. */
const SHOWN = 3;

function* writeReferences(
  filePath: string,
  format: ExportFormat,
  { trackEvent, word }: Services,
): SagaGenerator<void> {
  const document = word.getCurrentDocProcessor();
  if (!(yield* call(document.hasCompleteClusters))) {
    yield* put(addNotificationAction({ type: 'DOC_SETTINGS_NO_REFERENCES' }, SHOWN));
    return;
  }
  const { formattedOutput, totalReferences: total } = yield* call(document.exportTo, format);
  yield* call(() => writeFile(filePath, formattedOutput));
  trackEvent('export:reference:document');
  const params = { fileName: basename(filePath), total };
  yield* put(addNotificationAction({ type: 'DOC_SETTINGS_REFERENCES_EXPORTED', params }, SHOWN));
}

/** Writes all references of the document into a file. */
export const exportPubs: Worker<'EXPORT_PUBS'> = function* ({ payload: { filePath, format } }, services) {
  yield* put(
    removeNotificationsByTypeAction([
      'DOC_SETTINGS_NO_REFERENCES',
      'DOC_SETTINGS_REFERENCES_EXPORTED',
      'DOC_SETTINGS_REFERENCES_EXPORTED_ERROR',
    ]),
  );
  yield* setLoading('MAIN', true);
  try {
    yield* call(writeReferences, filePath, format, services);
  } catch (error) {
    logger.log.error(`[EXPORT TO ${format.toUpperCase()}] Could not write to ${filePath}`, error);
    const params = { fileName: basename(filePath) };
    yield* put(addNotificationAction({ type: 'DOC_SETTINGS_REFERENCES_EXPORTED_ERROR', params }, SHOWN));
  }
  yield* setLoading('MAIN', false);
};
