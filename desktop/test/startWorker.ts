import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';

/** A worker thread from its source. The built program has a script for each. */
const startFrom = (source: string) => () => {
  const script = fileURLToPath(new URL(`../src/${source}`, import.meta.url));
  return new Worker(`import('vite').then(({ runnerImport }) => runnerImport(${JSON.stringify(script)}))`, {
    eval: true,
  });
};

export const startCslWorker = startFrom('csl/main/cslWorker.ts');
export const startReferenceWorker = startFrom('library/main/referenceFiles/worker.ts');
