import type { CookieTable } from './runtime/ajax/cookies';
import type { BrowserRequest, LibraryResponse, RequestHandle, RequestStatus } from './runtime/ajax/types';
import type { CrashReportLibrary } from './runtime/errors/crashReporting';
import type { PortMessage } from './runtime/messenger';

/** What a page's own library of element queries offers to this one. */
export interface PageQuery {
  fn?: Record<string, unknown>;
  find?: { error?: (selector: string) => never };
  ajax?(settings: PageRequestSettings): RequestHandle;
}

type PageResponse = LibraryResponse & { setRequestHeader(name: string, value: string): void };

export interface PageRequestSettings {
  url: string;
  method: string;
  beforeSend(response: PageResponse, settings: { url: string }): void;
  xhr(): XMLHttpRequest;
  success(data: unknown): void;
  complete(response: LibraryResponse, status: RequestStatus | 'notmodified' | 'nocontent'): void;
  [setting: string]: unknown;
}

/** An event of a browser extension's interface. */
export interface ExtensionEvent<Listener, Rest extends unknown[] = []> {
  addListener(listener: Listener, ...rest: Rest): void;
  removeListener(listener: Listener): void;
}

export interface BrowserTab {
  id: number;
  url?: string;
  windowId?: number;
  index?: number;
  active?: boolean;
}

export interface BrowserWindow {
  id: number;
  tabs?: BrowserTab[];
}

export interface TabProperties {
  url: string;
  openerTabId?: number;
  windowId?: number;
  index?: number;
  active?: boolean;
}

export interface MessageSender {
  tab?: BrowserTab;
}

/** A lasting connection between two parts of an extension. */
export interface ExtensionPort {
  name: string;
  sender?: MessageSender;
  postMessage(message: object): void;
  disconnect(): void;
  onMessage: ExtensionEvent<(message: PortMessage, port: ExtensionPort) => void>;
  onDisconnect: ExtensionEvent<(port: ExtensionPort) => void>;
}

type RequestEvent = ExtensionEvent<(details: BrowserRequest) => void, [filter: { urls: string[] }]>;

/** The part of a browser extension's interface that the library uses. */
export interface ExtensionApi {
  runtime?: {
    getURL?(path: string): string;
    lastError?: unknown;
    /** Offered to the extension's own pages and scripts only. */
    getManifest?(): object;
    connect?(options: { name: string }): ExtensionPort;
    onConnect?: ExtensionEvent<(port: ExtensionPort) => void>;
    onMessage?: ExtensionEvent<(message: PortMessage, sender: MessageSender) => void>;
  };
  storage?: {
    local?: {
      get(key: string, done: (stored: Record<string, Record<string, unknown> | undefined>) => void): void;
      set(values: object, done: () => void): void;
    };
  };
  tabs?: {
    query(filter: { active?: boolean }): Promise<BrowserTab[]>;
    create(tab: TabProperties): Promise<BrowserTab>;
    update(id: number, changes: { url?: string; active?: boolean }): Promise<BrowserTab | undefined>;
    reload(id: number): Promise<void>;
    remove(id: number): Promise<void>;
  };
  windows?: {
    getAll(options: { populate: true }): Promise<BrowserWindow[]>;
    getLastFocused(): Promise<BrowserWindow>;
    update(id: number, changes: { focused: true }): Promise<BrowserWindow>;
  };
  scripting?: {
    executeScript(injection: {
      target: { tabId: number };
      files: string[];
      injectImmediately?: boolean;
    }): Promise<unknown>;
    insertCSS(injection: { target: { tabId: number }; files: string[] }): Promise<void>;
  };
  permissions?: Record<
    'contains' | 'request',
    (permissions: { origins: string[] }, done: (granted: boolean) => void) => void
  >;
  webRequest?: { onBeforeRequest: RequestEvent; onBeforeRedirect: RequestEvent };
}

/**
 * What the library reads of the global scope. The marks in capitals tell what kind of window this is, which build it
 * belongs to and where the service is; a desktop process sets none of them.
 */
export interface HostScope {
  document?: Document;
  location?: { href: string };
  navigator?: { appVersion?: string; userAgent?: string };
  localStorage?: Storage;
  indexedDB?: IDBFactory;
  chrome?: ExtensionApi;
  $?: PageQuery;
  onerror?: OnErrorEventHandler;
  Bugsnag?: CrashReportLibrary;
  RF_WINDOW_ID?: string;
  RF_EXTENSION_VERSION?: string | number;
  RF_WEBAPP_VERSION?: string | number;
  RF_URL_BASE?: string;
  /** A worker has no page, only a parent. */
  isWorker?: boolean;
  /** Requests go through the platform's fetch function. */
  useFetch?: boolean;
  /** A mobile app, which keeps the cookies itself. */
  isMobileHost?: boolean;
  cookies?: { hosts?: CookieTable };
  /** How requests name the program. */
  userAgent?: string;
  /** The session cookie that the web app's page was made with. */
  plackSession?: string;
}
