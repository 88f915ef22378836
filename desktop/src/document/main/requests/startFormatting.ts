import { logger } from '../../../logger/common/logger';
import { closeWindowAction, showModalAction } from '../../../window/common/actions';
import { conversionPurposes } from '../conversion/conversionGate';
import type { DocProcessor } from '../createDocProcessor';
import type { DocumentAction } from '../transfer/documentAction';
import type { DocumentRequest } from './documentRequest';

/** The purposes of lists that Word sends to have a document formatted. */
const formattingPurposes = ['reformat', 'testUniqueReformat', 'convertToGoogleDocs', ...conversionPurposes];

export const isForFormatting = (purpose: string): boolean => formattingPurposes.includes(purpose);

function format(document: DocProcessor, purpose: string, isRewrite: boolean): Promise<unknown> {
  if (purpose === 'convertToGoogleDocs') return document.convertToGoogleDocs();
  if (purpose === 'testUniqueReformat') return document.updateAndFormatCitations({ isUnique: true });
  return document.updateAndFormatCitations({ isRewrite: isRewrite && purpose === 'reformat' });
}

/**
 * Describes the place of each citation. As long as the places are the same, so are the bibliography and the numbers.
 */
const describePlaces = (action: DocumentAction | undefined): string =>
  [...(action?.clusters.values() ?? [])]
    .flatMap(({ clusterId, note_index, shouldBeRemoved }) =>
      shouldBeRemoved ? [] : `${clusterId} ${note_index}`,
    )
    .join();

/**
 * Formats the document once its list has arrived, unless nothing needs formatting. `placesBefore` describes the
 * citations of the previous action. It is undefined if that action was formatting, too.
 */
async function formatListed(
  { document, services: { store, word }, citing }: DocumentRequest,
  action: DocumentAction,
  purpose: string,
  placesBefore: string | undefined,
): Promise<void> {
  const wish = word.getWish();
  const isWished = wish?.docId === undefined || wish.docId === document.docId;
  await action.ensureClusterList();
  const isEmpty = purpose === 'reformat' && wish?.isRewrite && action.clusters.size === 0;
  // The program asked for the list only to find out whether citations were deleted.
  const isUnchanged = wish?.isRewrite === false && (!isWished || describePlaces(action) === placesBefore);
  if (!isEmpty && !isUnchanged) {
    await format(document, purpose, Boolean(wish?.isRewrite && isWished));
    return;
  }
  logger.log.info('[DOC] No citations to format');
  if (isEmpty) store.dispatch(showModalAction({ type: 'TEXT_ERROR', messageKey: 'no_reflorium_refs' }));
  action.isFormatting = false;
  document.resetState({ keepDialog: citing.isHeldBack() });
  word.endFormatting();
}

/** Starts an action that formats the document. Call this before the action receives the first part of Word's list. */
export function startFormatting(request: DocumentRequest, purpose: string): void {
  const { document, services, citing } = request;
  // A citation that the user has begun since Word was asked for the list is inserted afterwards, so its dialog stays
  // open.
  const keepDialog = citing.isHeldBack();
  if (!keepDialog) {
    citing.cancel();
    services.store.dispatch(closeWindowAction('MAIN'));
  }
  services.word.updatePluginState('FORMATTING');
  // Word may send its list twice. The first action ends here, but must not report Word as free, because the second one
  // is still formatting.
  const earlier = document.getAction();
  const placesBefore = earlier?.isFormatting ? undefined : describePlaces(earlier);
  if (earlier) earlier.isFormatting = false;
  const action = document.startNewAction({ keepDialog });
  action.isFormatting = true;
  formatListed(request, action, purpose, placesBefore).catch((error) =>
    logger.log.error(`[DOC] ${purpose}: ${error instanceof Error ? error.message : error}`),
  );
}
