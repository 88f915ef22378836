import type { AttachmentRecord, Pub } from '@reflorium/shared';
import type { AttachmentNameOptions } from './host';

/** Answers once: the result first, an error last. */
export type Done<T = void> = (result?: T | null, error?: unknown) => void;

/** The settings that a browser extension keeps for its user. */
export interface SettingsService {
  get(key: string): unknown;
  getSetting(key: string): unknown;
  setSetting(key: string, value: unknown, done?: Done): void;
  setSettings(values: object, done?: Done): void;
  /** Stores the values for that user; later reads see them. */
  updateSettings(userId: string, values: object, done?: Done): void;
  /** Hears of changed settings. */
  on(event: 'update', listener: () => void, scope?: unknown): void;
  /** Whether a feature in trial is switched on for the user. */
  hasBetaFeature(name: string): boolean;
  /** How the user wants files in the online storage to be named. */
  getGoogleDriveConfig(): AttachmentNameOptions;
}

/** Attachment records as the service's database gives them. */
export interface AttachmentListing {
  data?: AttachmentRecord[];
  /** When it was made. */
  timestamp?: number;
  error?: unknown;
}

export interface AttachmentUpdate {
  id: string;
  how: { $set: Partial<AttachmentRecord> };
  refreshFields?: Readonly<Record<string, 1>>;
}

/** The attachment records of the user's library. */
export interface AttachmentRecordService {
  /** All records; or those that wait for the online storage, with those whose files there have changed. */
  getAllAttachments(
    incremental: boolean,
    changedDriveIds: readonly string[],
    done: (listing: AttachmentListing) => void,
  ): void;
  updateAttachments(updates: readonly AttachmentUpdate[], options?: { callback?: Done }): void;
  /** The records wait no more, unless they have changed since that listing. */
  resetSyncStatus(ids: readonly string[], timestamp: number | undefined, done?: Done): void;
  /** Takes away the records of deleted attachments. */
  removeAttachmentsFromDatabase(ids: readonly string[], done?: Done): void;
  /** Downloads an address and attaches the file. */
  addAttachmentFromUrl(
    pub: Pub,
    address: string,
    options: { description?: string; filename?: string; articlePdf?: boolean; callback: Done<unknown> },
  ): void;
}

/** A file on the user's computer, as browsers hand it out. */
export interface LocalFileEntry {
  file(done: (file: Blob) => void, failed?: (error: unknown) => void): void;
  toURL(): string;
}

/** The copies of attached files on this computer. */
export interface LocalAttachmentService {
  getLocalFileEntry(
    attachment: AttachmentRecord,
    done: Done<LocalFileEntry>,
    options?: { forceGoogleDrive?: unknown; attemptDriveDownload?: boolean },
  ): void;
  getLocalFileUrl(attachment: AttachmentRecord, done: Done<string>): void;
  /** Makes a downloaded copy the attachment's local file. */
  create(attachment: AttachmentRecord, downloaded: DownloadedFile, done: Done<unknown>): void;
}

export interface DownloadedFile {
  size: number;
  md5: string;
}

/** Reads and writes the bytes of local files. */
export interface FileService {
  getBlobMd5(blob: Blob, done: Done<string>): void;
  getFileAsBlob(entry: LocalFileEntry, done: Done<{ blob: Blob; md5: string }>): void;
  writeBlobToFile(
    blob: Blob,
    attachmentId: string,
    folder: string,
    type: string,
    md5: string,
    filename: string | undefined,
    done: Done<unknown>,
  ): void;
}

export interface DownloadService {
  download(
    options: { url: string; id: string; suffix?: string; headers?: Record<string, string> },
    done: Done<DownloadedFile>,
  ): void;
}

/** The references of the user's library. */
export interface PublicationService {
  getPubById(id: string | undefined, done: Done<Pub>): void;
  insertPubs(request: {
    data: Pub[];
    debugsource: string;
    scope?: unknown;
    callback: Done<{ responses: { updates: Pub[] }[] }>;
  }): void;
}

export interface LoginStateService {
  /** False when the user is signed out; while it is unset nobody knows. */
  loggedIn?: boolean;
  setLoggedOut(): void;
  pingServer(): void;
  /** Opens the window in which the user lets the program into the online storage. */
  openAuthWindow(done: (succeeded: unknown) => void, always: true): void;
}

export interface QueuedTask {
  status: string;
}

/** Work that the service's queue does. */
export interface QueueService {
  getRunningTaskCount(): number;
  /** The newest last. */
  tasks: QueuedTask[];
  getTaskJson: Record<string, unknown>;
  on(event: 'finishedjobs', listener: (event: unknown) => void, scope?: unknown): void;
}

/** What the extension's background page knows of its user. */
export interface BackgroundAppService {
  wizard?: { isFinished?: boolean; canceled?: boolean };
  lastSelectedPub?: Pub;
}

/**
 * What the product around the library does for it: a browser extension's back end, its background page and its file
 * module. Names and arguments are those that the extension has.
 */
export interface HostServices {
  settings: SettingsService;
  attachments: AttachmentRecordService;
  localAttachments: LocalAttachmentService;
  files: FileService;
  downloads: DownloadService;
  publications: PublicationService;
  loginState: LoginStateService;
  queue: QueueService;
  app: BackgroundAppService;
  folioview: {
    /** A short name for a local file, and how its viewer looks. */
    getShortURLID(
      folder: string,
      fileName: string,
      pubId: string | undefined,
      done: (id: string, viewer?: { theme?: string }) => void,
    ): void;
  };
  /** Objects here hear of the change records that arrive from the service. */
  updates: { addUpdateStore(store: { applyUpdates(updates: readonly unknown[]): void }): void };
  /** Shows that something takes long; what is shown can be hidden again. */
  loadingNotices: { show(message: string): unknown; clear(notice: unknown): void };
  /** Takes samples of how long requests take. */
  timings: { googleAnalytics(sample: object): void };
  /** The web app's own view of the service. */
  serverState: { badResponseCheck(): void; cancelFilterTimeout(): void };
  /** Puts an address behind the user's library proxy where one serves it; the address to open comes first. */
  proxyControl: { setProxyIfNeeded(address: string): string[] };
  /** Completes a record with looked-up metadata. */
  autocomplete(pub: Pub, done: Done<Pub>): void;
  /** Starts the search for a stored reference's PDF. */
  findPdf(pub: Pub, source: string): void;
  /** Web import plugins that know an address. */
  getSupportingWebImportPlugins(address: string): readonly { getName(): string }[];
}
