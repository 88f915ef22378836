import { randomUUID } from 'node:crypto';
import type { Worker } from 'node:worker_threads';
import { libraryHost } from '../../library/common/libraryHost';
import type { ThreadAnswer, ThreadNotice } from './messages';

interface Waiting {
  resolve(data: unknown): void;
  reject(error: unknown): void;
}

export interface Thread {
  /** Each question gets its own answer. None waits for a thread that has ended. */
  ask<Answer>(question: object): Promise<Answer>;
  getWorker(): Worker;
  isRunning(): boolean;
}

function handleNotice(notice: ThreadNotice): void {
  if ('event' in notice) libraryHost.log(notice.event);
  else libraryHost.reportError(notice.failure);
}

/**
 * The way to one worker thread. It starts with the first question, and anew when it has ended. `work` says what it does,
 * for the message when it has ended.
 */
export function createThread(start: () => Worker, work: string): Thread {
  let held: { worker: Worker; waiting: Map<string, Waiting> } | undefined;

  function hold() {
    if (held) return held;
    const worker = start();
    const waiting = new Map<string, Waiting>();
    const own = { worker, waiting };
    function end(error: unknown) {
      if (held === own) held = undefined;
      for (const { reject } of waiting.values()) reject(error);
      waiting.clear();
    }
    worker.on('message', (message: ThreadAnswer | ThreadNotice) => {
      if (!('messageId' in message)) {
        handleNotice(message);
        return;
      }
      const question = waiting.get(message.messageId);
      waiting.delete(message.messageId);
      if ('data' in message) question?.resolve(message.data);
      else question?.reject(message.error);
    });
    worker.on('error', end);
    worker.on('exit', (code) => end(new Error(`The thread that ${work} has ended with code ${code}`)));
    held = own;
    return own;
  }

  return {
    ask: <Answer>(question: object) =>
      new Promise<Answer>((resolve, reject) => {
        const { worker, waiting } = hold();
        const messageId = randomUUID();
        worker.postMessage({ ...question, messageId });
        waiting.set(messageId, { resolve: (data) => resolve(data as Answer), reject });
      }),
    getWorker: () => hold().worker,
    isRunning: () => held !== undefined,
  };
}
