import { request } from '../runtime/ajax';
import type { RequestHandle, RequestOptions } from '../runtime/ajax/types';

/** What a server of the cloud has answered. Without an answer the status is 0. */
export interface Answer {
  status: number;
  /** The value of a JSON text, else the text, or what else was asked for. */
  data: unknown;
  getHeader(name: string): string | null;
}

function readJson(data: unknown): unknown {
  if (typeof data !== 'string') return data;
  try {
    return JSON.parse(data);
  } catch {
    return data;
  }
}

/** In milliseconds. */
const patience = 300_000;
/** In bytes a millisecond. */
const slowestLine = 10;

/** How long a request may take that sends so many bytes. A silent server must not keep later passes from starting. */
export const getTimeLimit = (size: number): number => patience + Math.round(size / slowestLine);

/**
 * Sends a request; it never fails. The status tells what came of it, whatever the transport makes of that. Files that
 * are downloaded may take any time.
 */
export const send = (
  options: Omit<RequestOptions, 'callback'>,
  started?: (handle: RequestHandle) => void,
): Promise<Answer> =>
  new Promise((resolve) => {
    const handle = request({
      ...options,
      callback: (data, status, response) => {
        clearTimeout(timer);
        // An aborted request has nobody who waits for it.
        if (status === 'abort') return;
        resolve({
          status: response?.status ?? 0,
          data: readJson(data),
          getHeader: (name) => response?.getResponseHeader?.(name) ?? null,
        });
      },
    });
    const { data = '', xhrFields } = options;
    const giveUp = () => {
      resolve({ status: 0, data: '', getHeader: () => null });
      handle.abort();
    };
    const limit = getTimeLimit(data instanceof Blob ? data.size : String(data).length);
    const timer = xhrFields?.responseType === 'blob' ? undefined : setTimeout(giveUp, limit);
    started?.(handle);
  });
