type Values = Readonly<Record<string, unknown>>;

/** How a request ended. "aborted" is one that its delay had kept back; "parsererror" an answer that a page can't read. */
export type RequestStatus = 'success' | 'error' | 'timeout' | 'abort' | 'parsererror' | 'aborted';

/** What is known of the answer. In a page it is the request object of the page's library. */
export interface LibraryResponse {
  /** The HTTP status; 0 when no answer came, -1 when nothing was sent. */
  status: number;
  statusText?: string;
  /** The answer: a value where it is JSON, else its text. */
  responseText?: unknown;
  getResponseHeader?(name: string): string | null;
  /** The address that answered. */
  responseUrl?: string;
  origUrl?: string;
  redirectUrl?: string | string[];
  /** The addresses on the way, the requested one first. */
  redirectHistory?: string[];
}

export type RequestCallback = (data: unknown, status: RequestStatus, response?: LibraryResponse) => void;

export interface RequestHandle {
  abort(): void;
  /** The request has not been sent yet. */
  isFakeXhr?: true;
}

/** Signs requests for a service that asks for it. */
export interface RequestSigner {
  signURL(address: string, method: string, params?: Values | string): string;
  addHeaders?(options: RequestOptions): void;
}

/** What is looked for; it widens the rules by which pages redirect. */
export type RequestPurpose = 'PDF' | 'META';

export interface RequestOptions {
  url: string;
  /** What the log gets in place of an address that holds a secret. */
  loggedUrl?: string;
  /** Parameters; a text is the body. */
  params?: Values | string;
  /** GET unless given. */
  method?: string;
  /** The body. */
  data?: BodyInit;
  headers?: Record<string, string>;
  accessToken?: string;
  oauth?: RequestSigner;
  /** In milliseconds; in pages only. */
  timeout?: number;
  dataType?: string;
  contentType?: string | false;
  processData?: boolean;
  /** False: no answer from a cache. */
  cache?: boolean;
  /** Fields of the request object, such as `responseType`. */
  xhrFields?: Partial<Pick<XMLHttpRequest, 'responseType' | 'withCredentials'>>;
  scope?: unknown;
  /** The part of the answer that has arrived, from 0 to 1. */
  progress?: (fraction: number) => void;
  /** Hears how much of the body has been sent, where the transport can tell. */
  progressFn?: (event: { lengthComputable: boolean; loaded: number; total: number }) => void;
  /** Starts the request so many milliseconds later. */
  delay?: number;
  /** How often it is tried again after a time-out. */
  maxRetries?: number;
  curRetryCount?: number;
  trackRedirects?: boolean;
  purpose?: RequestPurpose;
  /** Hears of all that a browser requests meanwhile; in its extension only. */
  requestListenFn?: (details: BrowserRequest) => void;
  logPrefix?: string;
  /** Shown when the answer takes long. */
  loadingMessage?: string;
  loadingMessageDelay?: number;
  /** Takes samples of the time that calls to other servers need, too. */
  logTiming?: boolean;
  noErrorStatusPanel?: boolean;
  callback?: RequestCallback;
}

/** A request as a browser tells its extension. */
export interface BrowserRequest {
  requestId: string;
  url: string;
  redirectUrl?: string;
}

/** A request ready to be sent. */
export interface PreparedRequest {
  url: string;
  method: string;
  params?: Values | string;
  headers: Record<string, string>;
  options: RequestOptions;
}

/** What came of a request, the same from every transport. */
export interface Outcome {
  status: RequestStatus;
  /** The answer, where there is one. */
  data?: unknown;
  response: LibraryResponse;
}

/** A way to send requests. It answers once and never fails. */
export type Transport = (request: PreparedRequest, done: (outcome: Outcome) => void) => RequestHandle;
