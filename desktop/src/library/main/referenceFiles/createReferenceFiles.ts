import { Worker } from 'node:worker_threads';
import type { Pub } from '@reflorium/shared';
import { getUnpackedPath } from '../../../app/main/paths';
import { createThread } from '../../../thread/main/createThread';
import type { FileFormat, ReferenceFileQuestion } from './questions';

const startWorker = () => new Worker(getUnpackedPath('main', 'worker-references.js'));

/** The way to the worker thread that reads reference files, so that the back end answers others meanwhile. */
export function createReferenceFiles(start: () => Worker = startWorker) {
  const thread = createThread(start, 'reads reference files');
  const ask = <Answer>(question: ReferenceFileQuestion) => thread.ask<Answer>(question);

  return {
    /** The references in a file, cleaned, in pieces that arrive as they are asked for. */
    async *readReferenceFile(path: string, format: FileFormat): AsyncGenerator<Pub[], void> {
      const id = await ask<string>({ type: 'open', path, format });
      try {
        for (;;) {
          const piece = await ask<Pub[]>({ type: 'next', id });
          if (piece.length === 0) return;
          yield piece;
        }
      } finally {
        if (thread.isRunning()) await ask({ type: 'close', id });
      }
    },
    getWorker: thread.getWorker,
  };
}

export type ReferenceFiles = ReturnType<typeof createReferenceFiles>;
