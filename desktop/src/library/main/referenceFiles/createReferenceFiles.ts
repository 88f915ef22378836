import { Worker } from 'node:worker_threads';
import { getUnpackedPath } from '../../../app/main/paths';
import { createThread } from '../../../thread/main/createThread';
import type { ImportAnswer, Imported, ImportQuestion } from './questions';

/** A file is thousands of short texts. With more room for them a fifth less time goes into clearing up. */
const startWorker = () =>
  new Worker(getUnpackedPath('main', 'worker-references.js'), {
    resourceLimits: { maxYoungGenerationSizeMb: 96 },
  });

/**
 * The way to the worker thread that reads reference files and writes them into the library by itself, so that the back end
 * answers others meanwhile. It may come upon damage that nobody has met before.
 */
export function createReferenceFiles(
  libraryPath: string,
  saveDamagedLibrary: () => void,
  start: () => Worker = startWorker,
) {
  const thread = createThread(start, 'reads reference files');
  return {
    async importFile(question: Omit<ImportQuestion, 'libraryPath'>): Promise<Imported> {
      const ask = () => thread.ask<ImportAnswer>({ ...question, libraryPath });
      let answer = await ask();
      if (answer === 'damaged library') {
        saveDamagedLibrary();
        answer = await ask();
      }
      if (answer === 'damaged library') throw new Error('The library is damaged again');
      return answer;
    },
    getWorker: thread.getWorker,
  };
}

export type ReferenceFiles = ReturnType<typeof createReferenceFiles>;
