import { randomUUID } from 'node:crypto';
import { isMainThread, Worker } from 'node:worker_threads';
import { getUnpackedPath } from '../../app/main/paths';
import type { CslAnswer } from '../common/types';
import type { CiteRequest, CslWorkerAnswer, CslWorkerRequest, DestroyRequest } from './cslMessages';

if (!isMainThread) throw new Error('CSL parent thread called as a child thread');

interface Waiting {
  resolve(data: CslAnswer | null): void;
  reject(error: unknown): void;
}

const startWorker = () => new Worker(getUnpackedPath('main', 'worker-csl.js'));

/** The way to the one worker thread that formats citations. It starts with the first request, and anew when it has ended. */
export function createCslBridge(start: () => Worker = startWorker) {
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
    worker.on('message', (answer: CslWorkerAnswer) => {
      const request = waiting.get(answer.messageId);
      waiting.delete(answer.messageId);
      if ('data' in answer) request?.resolve(answer.data);
      else request?.reject(answer.error);
    });
    worker.on('error', end);
    worker.on('exit', (code) =>
      end(new Error(`The thread that formats citations has ended with code ${code}`)),
    );
    held = own;
    return own;
  }

  const getCslWorker = (): Worker => hold().worker;

  function postToCslWorker(request: CiteRequest): Promise<CslAnswer>;
  function postToCslWorker(request: DestroyRequest): Promise<null>;
  function postToCslWorker(request: CiteRequest | DestroyRequest): Promise<CslAnswer | null> {
    return new Promise((resolve, reject) => {
      const { worker, waiting } = hold();
      const message: CslWorkerRequest = { ...request, messageId: randomUUID() };
      worker.postMessage(message);
      waiting.set(message.messageId, { resolve, reject });
    });
  }

  return {
    getCslWorker,
    postToCslWorker,

    /** For a document that has been closed. Starts no worker for it. */
    async destroyDocCiteEngine(docId: string): Promise<void> {
      if (held) await postToCslWorker({ type: 'destroyDocCiteEngine', docId });
    },
  };
}

export type CslBridge = ReturnType<typeof createCslBridge>;
