export type CrossFetchHeaders = Headers;

export interface CrossFetchOptions {
  method?: string;
  headers?: HeadersInit;
  /** A page can send text only. */
  body?: string | AsyncIterable<Uint8Array>;
  signal?: AbortSignal;
}

/** Sends a request by the HTTP client of its process. */
export type CrossFetch = (address: string, options?: CrossFetchOptions) => Promise<Response>;
