import type { AttachmentRecord, Pub } from '@reflorium/shared';
import type { HostScope } from './browser';
import type { Google } from './cloud/drive/google';
import type { Sync } from './cloud/scheduler';
import type { S3 } from './cloud/service';
import type { HostServices } from './hostServices';
import type * as ajax from './runtime/ajax';
import type { Events } from './runtime/classSystem';
import type { Messenger } from './runtime/messenger';
import type { Session } from './runtime/session';
import type { PublicService } from './services';

export type { HostScope } from './browser';
export type { HostServices } from './hostServices';

/** An entry of the library's event log. */
export interface LogEvent {
  type: 'exception' | 'error' | 'performance' | 'event';
  subtype: string;
  msg: string;
  [context: string]: unknown;
}

/** The service's servers by what they serve; each has an address per build stage. */
export type ServerName = 'web' | 'api' | 'webApp' | 'search' | 'storage' | 'content';

/** A request as the library hands it to its host. */
export type HostRequest = Pick<RequestInit, 'body' | 'cache' | 'credentials' | 'signal'> & {
  method: string;
  headers: Record<string, string>;
};

/** The user's patterns for the names of attached files. */
export interface AttachmentNameOptions {
  mainPattern?: string;
  supplementaryPattern?: string;
  patternConfig?: unknown;
}

/** Makes a reference of a page, or nothing. A new one serves each page. */
export type PageTarget = new () => {
  convert(page: string, address: string, options: undefined, done: (pub?: Pub | null) => void): void;
};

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

export interface Completion {
  autocomplete(record: Pub, done: (completed: Pub, error: unknown) => void): void;
  cancel(): void;
}

/** Gives one record in the mode "META", and in "REF" those that the page cites. */
export interface Crawler extends Pick<typeof Events, 'on'> {
  urlHistory: readonly string[];
  crawl(addresses: readonly string[], all: true, done: (result: unknown, error: unknown) => void): void;
  cancel(): void;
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
  /** The browser extension: its identifiers, the file names of two of its scripts, and the key of its crash reports. */
  extension?: {
    ids?: readonly string[];
    contentScript?: string;
    writerScript?: string;
    crashReportingKey?: string;
  };
  /** Shows a line of text in the add-on for Google Docs, with links behind it. */
  setStatus?: (html: string, links: readonly { text: string; url: string }[]) => void;
  /** Decodes HTML character references in place of the library's own decoder. */
  decodeEntities?: (text: string) => string;
  log?: (event: LogEvent) => void;
  /** Hears of errors that must not stop the work at hand. */
  reportError: (error: unknown) => void;
  /** Sends requests in place of the platform's fetch function. */
  fetch?: (address: string, request: HostRequest) => Promise<Response>;
  /** Addresses in place of those of public services. */
  publicServices?: Partial<Record<PublicService, string>>;
  /** What the product around the library does for it. */
  services?: Partial<HostServices>;
  /**
   * The library object, put here when it is made, for functions that talk to what has a state there. Where only a part
   * of the library is loaded there is none: nobody is signed in, and there are no other windows.
   */
  library?: {
    /** Readers by format name; `globalOptions` among them are the defaults of every read. */
    format: Readonly<Record<string, unknown>>;
    Ajax?: typeof ajax;
    Session?: Session;
    Msg?: Messenger;
    crawling?: object;
    /** Lookups by name. */
    plugin?: object;
    cloud?: { S3?: S3; Sync?: Sync; Google?: Google };
    bg?: { RemoteControl?: { getWebAppTabCount(done: (count: number) => void): void } };
    /** The reference model and what reads citations, by name. */
    library?: Readonly<Record<string, unknown>>;
  };
  /** Converters of whole pages, by what they are for. */
  targets?: Partial<Record<'Default' | 'Newspapers', PageTarget>>;
  /** The major version of the browser. */
  getBrowserVersion?: () => string;
  attachments?: AttachmentService;
  /** The library proxies that are switched on, by their addresses. */
  proxyControl?: { getActiveProxies(): readonly string[] };
  /** Reads PDF files from publishers' pages. */
  pdfDriver?: { getUrlRegexes(): readonly RegExp[] };
  /** Reads reference lists from publishers' pages: gives the driver that serves an address, and all of them. */
  refDriver?: {
    getSupportingDriver(address: string): unknown;
    drivers?: readonly { signature?: { url?: readonly string[] } }[];
  };
  /** Completes a record by several lookups. */
  Autocomplete?: new (options: {
    plugins: readonly string[];
    debug: boolean;
  }) => Completion;
  /** Reads the pages at a record's addresses. */
  Crawler?: new (options: {
    mode: 'META' | 'REF';
    debug: boolean;
    ajaxTimeout?: number;
  }) => Crawler;
  /** The key that the ISBN database gives its users. */
  isbnDatabaseKey?: string;
  /** Reads the pages of link resolvers: gives the addresses that they offer. */
  readLinkResolver?: (page: {
    url: string;
    text: string;
  }) => Record<'sfx' | 'serialsSolutions', () => string[]>;
  /** The document that the add-on works on, as the service knows it. */
  citationStore?: { documentSettings?: { doc_alias: string; _id: string } };
  /** The e-mail address that the service gives for collaborators who stay anonymous. */
  anonymousCollaborator?: string;
}

/** The host of this process. The library's functions look things up here when they are called. */
export const host: LibraryHost = {
  globalScope: globalThis as HostScope,
  anonymousCollaborator: 'anonymous@reflorium.example',
  reportError: (error) => console.error(error),
};

/** Fills in what surrounds the library in this process. Each process does so once, where it makes what has a state. */
export function connectHost(given: Partial<LibraryHost>): void {
  Object.assign(host, given);
}
