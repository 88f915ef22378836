import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';

const script = fileURLToPath(new URL('../src/csl/main/cslWorker.ts', import.meta.url));

/** The thread that formats citations, from its source. The built program has a script for it. */
export const startCslWorker = () =>
  new Worker(`import('vite').then(({ runnerImport }) => runnerImport(${JSON.stringify(script)}))`, {
    eval: true,
  });
