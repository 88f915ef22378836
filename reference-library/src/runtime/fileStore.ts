import type { AttachmentRecord } from '@reflorium/shared';
import { host } from '../host';
import { callback } from './objects';

/** A file as a browser's database keeps it. */
export interface StoredFile {
  id: string;
  blob: Blob;
  md5: string;
  user_id: unknown;
  size: number;
  filename?: string;
  'mime-type': 'application/pdf';
}

/** A stored file as the pages that show it know it. */
export interface FileDescription {
  name?: string;
  /** An address that only this page can open. */
  url: string;
  originalName?: string;
  md5: string;
  size: number;
  type: 'application/pdf';
}

export const dbName = 'reflorium_database';
const storeName = 'Files';
const type = 'application/pdf';

const answer = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** The product's own pages make the database. One that this has made only by asking for it is taken away again. */
async function openDatabase(): Promise<IDBDatabase | undefined> {
  const factory = host.globalScope.indexedDB;
  if (!factory) return undefined;
  const request = factory.open(dbName);
  let isNew = false;
  request.onupgradeneeded = () => {
    isNew = true;
  };
  const database = await answer(request);
  if (!isNew) return database;
  // It can't be deleted while it is open.
  database.close();
  await answer(factory.deleteDatabase(dbName));
  return undefined;
}

/** Works on a store in one transaction; what it gives counts once that is complete. Nothing where there is no store. */
async function useStore<T>(
  name: string,
  work: (store: IDBObjectStore) => IDBRequest<T> | undefined,
): Promise<T | undefined> {
  const database = await openDatabase().catch(() => undefined);
  if (!database) return undefined;
  try {
    if (!database.objectStoreNames.contains(name)) return undefined;
    const transaction = database.transaction(name, 'readwrite');
    const request = work(transaction.objectStore(name));
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    return request?.result;
  } finally {
    database.close();
  }
}

/** Tells the caller: the result first, what went wrong last; nothing at all where there is nothing. */
function tell<T>(work: Promise<T | undefined>, done: unknown): void {
  work
    .then(
      (result) => callback(done, undefined, result === undefined ? [] : [result]),
      (error) => callback(done, undefined, [undefined, error]),
    )
    .catch(host.reportError);
}

const isInTrial = () => host.services?.settings?.hasBetaFeature('morvane') ?? false;

/** Hands out a store for reading and writing. Its transaction ends when nothing more is asked of it. */
export function _openTable(name: string, done: unknown): void {
  openDatabase()
    .then((database) => {
      if (!database?.objectStoreNames.contains(name)) {
        database?.close();
        return undefined;
      }
      const transaction = database.transaction(name, 'readwrite');
      transaction.oncomplete = () => database.close();
      transaction.onabort = () => database.close();
      return transaction.objectStore(name);
    })
    .catch(() => undefined)
    .then((store) => callback(done, undefined, store ? [store] : []));
}

export function getAllFiles(done: unknown): void {
  if (!isInTrial()) callback(done);
  else
    tell(
      useStore<StoredFile[]>(storeName, (store) => store.getAll()),
      done,
    );
}

const readFile = (id: string) => useStore<StoredFile | undefined>(storeName, (store) => store.get(id));

export const getFile = (id: string, done: unknown): void => tell(readFile(id), done);

export const getBlob = (id: string, done: unknown): void =>
  tell(
    readFile(id).then((file) => file?.blob),
    done,
  );

/** Keeps a file under its attachment's id, in place of an older one. */
export function saveFile(attachment: AttachmentRecord, bytes: Blob, md5: string, done: unknown): void {
  const { _id: id = '', filename } = attachment;
  const { size } = bytes;
  const file: StoredFile = {
    id,
    blob: bytes,
    md5,
    user_id: host.library?.Session?.get('user_id'),
    size,
    filename,
    'mime-type': type,
  };
  const write = async (): Promise<FileDescription | undefined> => {
    if ((await useStore(storeName, (store) => store.put(file))) === undefined) return undefined;
    const url = URL.createObjectURL(new Blob([bytes], { type }));
    return { name: filename, url, originalName: filename, md5, size, type };
  };
  tell(write(), done);
}

/**
 * Deletes the files that the service has too. One that was saved anew since its upload stays: there is no other copy of
 * it.
 */
export function deleteSyncedFiles(done: unknown): void {
  const { attachments } = host.services ?? {};
  if (!isInTrial() || !attachments) {
    callback(done);
    return;
  }
  attachments.getAllAttachments(false, [], (listing) => {
    const uploaded = new Map(
      (listing?.data ?? []).flatMap(({ _id, s3_md5 }) => (_id && s3_md5 ? [[_id, s3_md5]] : [])),
    );
    if (uploaded.size === 0) {
      callback(done);
      return;
    }
    let count = 0;
    const deletion = useStore(storeName, (store) => {
      for (const [id, md5] of uploaded) {
        const request: IDBRequest<StoredFile | undefined> = store.get(id);
        request.onsuccess = () => {
          if (request.result?.md5 !== md5) return;
          store.delete(id);
          count++;
        };
      }
      return undefined;
    });
    tell(
      deletion.then(() => {
        console.log('Deleted synced from indexDB: ', count);
        return undefined;
      }),
      done,
    );
  });
}
