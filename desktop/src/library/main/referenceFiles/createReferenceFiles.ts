import { Worker } from 'node:worker_threads';
import { getUnpackedPath } from '../../../app/main/paths';
import { createThread } from '../../../thread/main/createThread';
import type { ImportAnswer, ImportQuestion } from './questions';

/** A file is thousands of short texts. With more room for them a fifth less time goes into clearing up. */
const startWorker = () =>
  new Worker(getUnpackedPath('main', 'worker-references.js'), {
    resourceLimits: { maxYoungGenerationSizeMb: 96 },
  });

/**
 * The way to the worker thread that reads reference files and writes them into the library by itself, so that the back end
 * answers others meanwhile.
 */
export function createReferenceFiles(libraryPath: string, start: () => Worker = startWorker) {
  const thread = createThread(start, 'reads reference files');
  return {
    importFile: (question: Omit<ImportQuestion, 'libraryPath'>) =>
      thread.ask<ImportAnswer>({ ...question, libraryPath }),
    getWorker: thread.getWorker,
  };
}

export type ReferenceFiles = ReturnType<typeof createReferenceFiles>;
