import { setImmediate as immediate } from 'node:timers/promises';
import { overrides, type SyncHttpResponse, type SyncRequestInit } from '../overrides';
import type { SyncRequest, SyncResponse } from './protocol';

export interface Posting {
  apiVersion: number;
  headers: Record<string, string>;
  /** Milliseconds until an answer must begin, and that it may then stand still. */
  timeout: number;
  /** Further attempts after a failed one. */
  maxRetries: number;
  /** Ends the posting wherever it is. */
  signal: AbortSignal;
}

const shortestPause = 5;
/** Seconds after which a service that wants to be left alone is asked again, whatever it said. */
const longestPause = 3600;

/** Waits for a piece of work, but not for ever. It may not know of the signal itself. */
async function within<T>(
  work: Promise<T>,
  { timeout, signal }: Pick<Posting, 'timeout' | 'signal'>,
): Promise<T> {
  const over = new AbortController();
  const stop = () => over.abort(signal.reason);
  signal.addEventListener('abort', stop, { once: true });
  const timer = setTimeout(() => over.abort(new Error('Connection timeout')), timeout);
  try {
    signal.throwIfAborted();
    return await Promise.race([
      work,
      new Promise<never>((_, reject) => {
        over.signal.addEventListener('abort', () => reject(over.signal.reason), { once: true });
      }),
    ]);
  } finally {
    clearTimeout(timer);
    signal.removeEventListener('abort', stop);
  }
}

/** Waits so many milliseconds, or until the signal comes. */
const rest = (pause: number, signal: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, pause);
    const stop = () => {
      clearTimeout(timer);
      reject(signal.reason);
    };
    signal.addEventListener('abort', stop, { once: true });
  });

/** The whole answer. It may take as long as it likes while it goes on arriving. */
async function readText(response: SyncHttpResponse, limits: Posting): Promise<string> {
  if (!response.body) return within(response.text(), limits);
  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  let text = '';
  while (true) {
    const { done, value } = await within(reader.read(), limits);
    if (done) return text + decoder.decode();
    text += decoder.decode(value, { stream: true });
  }
}

/** How many milliseconds the service wants to be left alone. */
function readPause({ headers, status }: SyncHttpResponse): number | undefined {
  const reset = headers.get('x-ratelimit-reset')?.trim() ?? '';
  if (status !== 429 || !/^\d+$/.test(reset)) return undefined;
  const seconds = Number(reset) - overrides.getTimestamp();
  return 1000 * Math.min(Math.max(seconds, shortestPause), longestPause);
}

function readAnswer(text: string, status: number): SyncResponse {
  const answer: unknown = JSON.parse(text);
  // Some refuse with a success status and say so in the answer.
  if (typeof answer !== 'object' || !answer || 'error' in answer) throw { msg: text, status };
  return answer;
}

/** One exchange with the service: its answer, or a failure. */
export async function postSync(request: SyncRequest, posting: Posting): Promise<SyncResponse> {
  const { apiVersion, headers, maxRetries, signal } = posting;
  const address = `${overrides.getUrlBase()}/api/sync?v=${apiVersion}`;
  const body = JSON.stringify(request);
  for (let attempt = 0; ; ) {
    const connection = new AbortController();
    const init: SyncRequestInit = {
      method: 'POST',
      headers,
      body,
      credentials: 'include',
      signal: connection.signal,
    };
    try {
      const response = await within(overrides.fetch(address, init), posting);
      const pause = readPause(response);
      if (pause !== undefined) {
        connection.abort();
        await rest(pause, signal);
        continue;
      }
      const text = await readText(response, posting);
      // Its last part has come in this turn.
      await immediate();
      if (response.ok) return readAnswer(text, response.status);
      throw { msg: text || 'Request error', status: response.status };
    } catch (error) {
      connection.abort();
      signal.throwIfAborted();
      if (attempt++ >= maxRetries) throw error;
    }
  }
}
