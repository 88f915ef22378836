import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import type { AttachmentRecord, Pub } from '@reflorium/shared';
import type { Done, HostServices, LocalFileEntry } from '../src/hostServices';

type Listener = (event?: unknown) => void;

/** What a browser extension keeps for its user, in memory. A test reads and changes it directly. */
export interface HostMemory {
  settings: Map<string, unknown>;
  betaFeatures: Set<string>;
  pubs: Map<string, Pub>;
  attachments: Map<string, AttachmentRecord>;
  /** Records that wait for the online storage. */
  waiting: Set<string>;
  /** The copies of attached files on this computer, by attachment. */
  files: Map<string, Blob>;
  /** What the web has, by address. */
  web: Map<string, Blob>;
  notices: string[];
}

const digest = async (blob: Blob) => bytesToHex(md5(new Uint8Array(await blob.arrayBuffer())));

const later = <T>(work: Promise<T> | T, done?: Done<T>): void => {
  Promise.resolve(work).then(
    (result) => done?.(result, null),
    (error) => done?.(null, error),
  );
};

function missing(what: string): never {
  throw new Error(`No ${what}`);
}

/** Stands in for the product around the library: every service that it may have, on one memory. */
export function createHostServices(given: Partial<HostMemory> = {}) {
  const memory: HostMemory = {
    settings: new Map(),
    betaFeatures: new Set(),
    pubs: new Map(),
    attachments: new Map(),
    waiting: new Set(),
    files: new Map(),
    web: new Map(),
    notices: [],
    ...given,
  };
  const listeners = { update: new Set<Listener>(), finishedjobs: new Set<Listener>() };
  const stores = new Set<{ applyUpdates(updates: readonly unknown[]): void }>();
  const tell = (event: keyof typeof listeners, data?: unknown) => {
    for (const listener of listeners[event]) listener(data);
  };
  const setAll = (values: object, done?: Done) => {
    for (const [key, value] of Object.entries(values)) memory.settings.set(key, value);
    later(undefined, done);
    tell('update');
  };
  const entryOf = (id: string, blob: Blob): LocalFileEntry => ({
    file: (done) => void later(blob, (file) => done(file!)),
    toURL: () => `filesystem:extension/persistent/user/rf_attachments/${id}`,
  });
  const download = (address: string) => memory.web.get(address) ?? missing(`page at ${address}`);

  const services: HostServices = {
    settings: {
      get: (key) => memory.settings.get(key),
      getSetting: (key) => memory.settings.get(key),
      setSetting: (key, value, done) => setAll({ [key]: value }, done),
      setSettings: setAll,
      updateSettings: (_userId, values, done) => setAll(values, done),
      on: (event, listener, scope) => void listeners[event].add(listener.bind(scope)),
      hasBetaFeature: (name) => memory.betaFeatures.has(name),
      getGoogleDriveConfig: () => ({}),
    },
    attachments: {
      getAllAttachments(incremental, changedDriveIds, done) {
        const data = [...memory.attachments.values()].filter(
          ({ _id = '', gdrive_id = '' }) =>
            !incremental || memory.waiting.has(_id) || changedDriveIds.includes(gdrive_id),
        );
        queueMicrotask(() => done({ data: structuredClone(data), timestamp: Date.now() }));
      },
      updateAttachments(updates, options) {
        for (const { id, how } of updates) Object.assign(memory.attachments.get(id) ?? {}, how.$set);
        later(undefined, options?.callback);
      },
      resetSyncStatus(ids, _timestamp, done) {
        for (const id of ids) memory.waiting.delete(id);
        later(undefined, done);
      },
      removeAttachmentsFromDatabase(ids, done) {
        for (const id of ids) memory.attachments.delete(id);
        later(undefined, done);
      },
      addAttachmentFromUrl(pub, address, { callback, filename }) {
        const add = async () => {
          const blob = download(address);
          const attachment: AttachmentRecord = {
            _id: crypto.randomUUID(),
            pub_id: pub._id,
            filename,
            mimeType: blob.type,
            md5: await digest(blob),
          };
          memory.attachments.set(attachment._id!, attachment);
          memory.files.set(attachment._id!, blob);
          return attachment;
        };
        later<unknown>(add(), callback);
      },
    },
    localAttachments: {
      getLocalFileEntry({ _id = '' }, done) {
        const blob = memory.files.get(_id);
        if (blob) later(entryOf(_id, blob), done);
        else later(Promise.reject('No local file'), done);
      },
      getLocalFileUrl({ _id = '' }, done) {
        if (memory.files.has(_id)) later(entryOf(_id, new Blob()).toURL(), done);
        else later(Promise.reject('No local file'), done);
      },
      create: (_attachment, downloaded, done) => later<unknown>(downloaded, done),
    },
    files: {
      getBlobMd5: (blob, done) => later(digest(blob), done),
      getFileAsBlob: (entry, done) =>
        entry.file((blob) =>
          later(
            digest(blob).then((md5) => ({ blob, md5 })),
            done,
          ),
        ),
      writeBlobToFile(blob, attachmentId, _folder, _type, _md5, _filename, done) {
        memory.files.set(attachmentId, blob);
        later<unknown>({}, done);
      },
    },
    downloads: {
      download({ url, id }, done) {
        const load = async () => {
          const blob = download(url);
          memory.files.set(id, blob);
          return { size: blob.size, md5: await digest(blob) };
        };
        later(load(), done);
      },
    },
    publications: {
      getPubById: (id = '', done) =>
        later(
          Promise.resolve().then(() => memory.pubs.get(id) ?? missing(`reference ${id}`)),
          done,
        ),
      insertPubs({ data, callback }) {
        for (const pub of data) memory.pubs.set(pub._id!, pub);
        later({ responses: [{ updates: data }] }, callback);
      },
    },
    loginState: {
      loggedIn: true,
      setLoggedOut() {
        this.loggedIn = false;
      },
      pingServer() {},
      openAuthWindow: (done) => queueMicrotask(() => done(true)),
    },
    queue: {
      tasks: [],
      getTaskJson: {},
      getRunningTaskCount() {
        return this.tasks.filter(({ status }) => status === 'running').length;
      },
      on: (event, listener, scope) => void listeners[event].add(listener.bind(scope)),
    },
    app: { wizard: { isFinished: true } },
    folioview: {
      getShortURLID: (_folder, fileName, _pubId, done) => queueMicrotask(() => done(fileName, {})),
    },
    updates: { addUpdateStore: (store) => void stores.add(store) },
    loadingNotices: {
      show(message) {
        memory.notices.push(message);
        return message;
      },
      clear(notice) {
        memory.notices.splice(memory.notices.indexOf(String(notice)), 1);
      },
    },
    timings: { googleAnalytics() {} },
    serverState: { badResponseCheck() {}, cancelFilterTimeout() {} },
    proxyControl: { setProxyIfNeeded: (address) => [address] },
    autocomplete: (_pub, done) => later(Promise.reject('Nothing found'), done),
    findPdf() {},
    getSupportingWebImportPlugins: () => [],
  };
  return {
    memory,
    services,
    /** Change records arrive from the service. */
    receive(updates: readonly unknown[]) {
      for (const store of stores) store.applyUpdates(updates);
    },
    finishJobs: (event?: unknown) => tell('finishedjobs', event),
  };
}
