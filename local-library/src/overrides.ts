export interface SyncRequestInit {
  method: string;
  headers: Record<string, string>;
  body: string;
  credentials: 'include';
  /** Ends the request, and the answer that is under way. */
  signal?: AbortSignal;
}

export interface SyncHttpResponse {
  ok: boolean;
  status: number;
  headers: { get(name: string): string | null };
  /** The answer as it arrives. */
  body?: ReadableStream<Uint8Array> | null;
  json(): Promise<unknown>;
  text(): Promise<string>;
}

/** What the library needs of the program around it. */
export interface SyncOverrides {
  /** Base address of the service's API, without a final "/". */
  getUrlBase(): string;
  /** The sync clock: seconds since 1970, with fractions, as the service would read them. */
  getTimestamp(): number;
  fetch(address: string, request: SyncRequestInit): Promise<SyncHttpResponse>;
  objectHash(value: unknown): string;
}

declare global {
  /** Set by the program before it loads this package. */
  var syncOverrides: SyncOverrides | undefined;
}

function readOverrides(): SyncOverrides {
  if (globalThis.syncOverrides) return globalThis.syncOverrides;
  throw new Error(
    'The local library was loaded before `globalThis.syncOverrides` was set: it would talk to no server, by the wrong clock',
  );
}

export const overrides = readOverrides();
