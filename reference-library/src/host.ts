import type { AttachmentRecord, Pub } from '@reflorium/shared';

/** An entry of the library's event log. */
export interface LogEvent {
  type: 'exception' | 'error' | 'performance' | 'event';
  subtype: string;
  msg: string;
  [context: string]: unknown;
}

/** The service's servers by what they serve; each has an address per build stage. */
export type ServerName = 'web' | 'api' | 'webApp' | 'search';

/**
 * What the library reads of the global scope. The marks in capitals tell what kind of window this is, which build it
 * belongs to and where the service is; a desktop process sets none of them.
 */
export interface HostScope {
  document?: Document;
  location?: { href: string };
  navigator?: { appVersion?: string; userAgent?: string };
  localStorage?: Storage;
  chrome?: ExtensionApi;
  RF_WINDOW_ID?: string;
  RF_EXTENSION_VERSION?: string | number;
  RF_WEBAPP_VERSION?: string | number;
  RF_URL_BASE?: string;
}

/** The part of a browser extension's interface that the library uses. */
export interface ExtensionApi {
  runtime?: { getURL?(path: string): string; lastError?: unknown };
  storage?: {
    local?: {
      get(key: string, done: (stored: Record<string, Record<string, unknown> | undefined>) => void): void;
      set(values: object, done: () => void): void;
    };
  };
}

/** An HTTP request. The status is "success" when the answer came. */
export interface LibraryRequest {
  url: string;
  /** Tell where the request was redirected. */
  trackRedirects?: boolean;
  progress?: () => void;
  callback: (answer: unknown, status: string, transport?: { status: number }) => void;
}

/** The user's patterns for the names of attached files. */
export interface AttachmentNameOptions {
  mainPattern?: string;
  supplementaryPattern?: string;
  patternConfig?: unknown;
}

/** What a host that shows and names attached files does for the library. */
export interface AttachmentService {
  canShowInPdfViewer?(attachment: AttachmentRecord): boolean;
  formatName?(
    pub: Pub,
    attachment: AttachmentRecord,
    collections: readonly unknown[],
    options: AttachmentNameOptions,
  ): { fileName: string; folders?: readonly string[] };
}

/**
 * What surrounds the library in this process. Everything that is absent is simply not there: an event without a
 * log, a message without another window, a question to a session that nobody opened do nothing.
 */
export interface LibraryHost {
  globalScope: HostScope;
  /** The library is loaded by a page as its global `RF`, not imported as a module. */
  isPage?: boolean;
  servers?: Partial<Record<ServerName, { production?: string; staging?: string }>>;
  /** The identifier of the browser extension's staging build. */
  stagingExtensionId?: string;
  /** Decodes HTML character references in place of the library's own decoder. */
  decodeEntities?: (text: string) => string;
  log?: (event: LogEvent) => void;
  /** Hears of errors that must not stop the work at hand. */
  reportError: (error: unknown) => void;
  /** Sends a message to the library's other windows. */
  sendMessage?: (message: object) => void;
  /** Answers a message of another window that waits for it. */
  answerMessage?: (message: object, args: readonly unknown[]) => void;
  /** The library's own readers by format name; `globalOptions` among them are the defaults of every read. */
  formats?: Readonly<Record<string, unknown>>;
  session?: { hasKey(name: string): boolean; get(name: string): unknown };
  /** A setting that the host keeps for the library. */
  getSetting?: (key: string) => unknown;
  /** The major version of the browser. */
  getBrowserVersion?: () => string;
  request?: (request: LibraryRequest) => { abort(): void };
  attachments?: AttachmentService;
  /** The library proxies that are switched on, by their addresses. */
  proxyControl?: { getActiveProxies(): readonly string[] };
  /** Reads PDF files from publishers' pages. */
  pdfDriver?: { getUrlRegexes(): readonly RegExp[] };
  /** Reads reference lists from publishers' pages: gives the driver that serves an address. */
  refDriver?: { getSupportingDriver(address: string): unknown };
}

/** The host of this process. `createLibrary` fills it in; the library's functions look things up here when called. */
export const host: LibraryHost = {
  globalScope: globalThis as HostScope,
  reportError: (error) => console.error(error),
};
