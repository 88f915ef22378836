import { parentPort } from 'node:worker_threads';
import { connectHost } from '@reflorium/reference-library/host';
import type { ThreadAnswer, ThreadNotice } from './messages';

const tell = (message: ThreadAnswer | ThreadNotice) => parentPort?.postMessage(message);

/** What a thread's script does: it answers one question after another, and hands on what the library tells meanwhile. */
export function answerQuestions<Question extends object>(
  answer: (question: Question) => unknown | Promise<unknown>,
): void {
  connectHost({
    // What else an event holds may be of any kind and size.
    log: ({ type, subtype, msg, url }) => tell({ event: { type, subtype, msg, ...(url ? { url } : {}) } }),
    reportError: (failure) => tell({ failure }),
  });
  parentPort?.on('message', async ({ messageId, ...question }: { messageId: string }) => {
    try {
      tell({ messageId, data: await answer(question as Question) });
    } catch (error) {
      tell({ messageId, error });
    }
  });
}
