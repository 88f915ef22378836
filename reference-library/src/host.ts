/** An entry of the library's event log. */
export interface LogEvent {
  type: 'exception' | 'error' | 'performance' | 'event';
  subtype: string;
  msg: string;
  [context: string]: unknown;
}

/**
 * What surrounds the library in this process. Everything that is absent is simply not there: an event without a
 * log, a message without another window, a question to a session that nobody opened do nothing.
 */
export interface LibraryHost {
  /** The global object of the process or page: document, storage, browser and the host's own marks. */
  globalScope: HostScope;
  /** Decodes HTML character references in place of the library's own decoder. */
  decodeEntities?: (text: string) => string;
  log?: (event: LogEvent) => void;
  reportError?: (error: unknown) => void;
  /** Sends a message to the library's other windows. */
  sendMessage?: (message: object) => void;
  session?: { hasKey(name: string): boolean; get(name: string): unknown };
  /** The library proxies that are switched on, by their addresses. */
  proxyControl?: { getActiveProxies(): readonly string[] };
}

/** What the library reads of the global scope. */
export interface HostScope {
  document?: Document;
}

/** The host of this process. `createLibrary` fills it in; the library's functions look things up here when called. */
export const host: LibraryHost = { globalScope: globalThis };
