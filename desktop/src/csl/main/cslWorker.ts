import { parentPort } from 'node:worker_threads';
import { createCslAnswers } from './createCslAnswers';

/** The worker thread that formats citations. */
const answer = createCslAnswers();
parentPort?.on('message', (request) => parentPort?.postMessage(answer(request)));
