import { resolve } from 'node:path';
import { runnerImport } from 'vite';

/** Runs a benchmark of any room: npm run bench local-library/bench/library.ts */
await runnerImport(resolve(process.argv[2]));
