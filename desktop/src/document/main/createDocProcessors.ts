import { getActiveDocId } from '../../activeDocument/common/selectors';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { DocProcessorError } from '../../errors/common/namedErrors';
import { logger } from '../../logger/common/logger';
import type { LibraryChange } from './createCitedWorks';
import { createDocProcessor, type DocProcessor } from './createDocProcessor';
import type { DocumentServices } from './documentServices';

/** Word says this of a document that its template has not named yet. */
export const NO_DOC_ID = 'no-doc-id-set';

/** The processors of all documents that Word has named, until they are closed. */
export function createDocProcessors(services: DocumentServices) {
  const { store, word } = services;
  const processorsByDocId = new Map<string, DocProcessor>();
  const closedDocIds = new Set<string>();
  let lastDocId: string | null = null;

  /** Word sends the citations of one document at a time. Who still waited for those of another would report its silence. */
  function endOtherActions(docId: string): void {
    for (const [id, document] of processorsByDocId) {
      if (id !== docId) document.getAction()?.endUnlessComplete();
    }
  }

  function getDocProcessor(docId = ''): DocProcessor {
    if (!docId) logToBugsnag(new DocProcessorError('Getting docProcessor with empty docId'));
    const known = processorsByDocId.get(docId);
    if (known) return known;
    logger.log.info(`[STATE MANAGER] Create new DocProcessor for document ${docId}`);
    const created = createDocProcessor(docId, services, () => endOtherActions(docId));
    processorsByDocId.set(docId, created);
    closedDocIds.delete(docId);
    return created;
  }

  return {
    getDocProcessor,

    setLastDocId(docId: string | null): void {
      if (docId === NO_DOC_ID) return;
      lastDocId = docId;
      if (docId) getDocProcessor(docId);
    },

    /** Of the document that Word named last. */
    getLastDocProcessor(reportWhenMissing = true): DocProcessor | null {
      if (lastDocId) return getDocProcessor(lastDocId);
      if (reportWhenMissing) {
        logToBugsnag(new DocProcessorError('Getting last docProcessor with empty lastDocId'));
      }
      return null;
    },

    /** Word may still work for a document that has just been closed. */
    isClosed: (docId: string) => closedDocIds.has(docId),

    /** References of the library that have changed. Open documents take them over with their next formatting. */
    noteLibraryChanges(changes: readonly LibraryChange[]): void {
      for (const document of processorsByDocId.values()) document.noteLibraryChanges(changes);
    },

    getAllDocProcessors: (): DocProcessor[] => [...processorsByDocId.values()],

    /** Of the store's current document. */
    getCurrentDocProcessor: () => getDocProcessor(getActiveDocId(store.getState())),
    findCurrentDocProcessor(): DocProcessor | null {
      const docId = getActiveDocId(store.getState());
      return docId ? getDocProcessor(docId) : null;
    },

    async removeClosedDocProcessors(openDocIds: readonly string[]): Promise<void> {
      const before = [...processorsByDocId.keys()];
      const closed = [...processorsByDocId].filter(([docId]) => !openDocIds.includes(docId));
      if (lastDocId && !openDocIds.includes(lastDocId)) {
        logger.log.verbose('[STATE MANAGER] Unset lastDocId, document is gone');
        lastDocId = null;
        // Nobody will tell any more that Word has written there.
        if (word.getPluginState() !== 'INACTIVE') word.updatePluginState('INACTIVE');
      }
      // A document that is opened again while the old processor is cleaned up gets a new one.
      for (const [docId] of closed) {
        processorsByDocId.delete(docId);
        closedDocIds.add(docId);
      }
      if (closed.length > 0) {
        const after = [...processorsByDocId.keys()];
        logger.log.verbose(`[STATE MANAGER] Removed closed docProcessors: [${before}] => [${after}]`);
      }
      await Promise.all(closed.map(([, document]) => document.cleanupOnDestroy()));
    },
  };
}

export type DocProcessors = ReturnType<typeof createDocProcessors>;
