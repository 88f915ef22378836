import { createHash, randomUUID } from 'node:crypto';
import { Model } from '@reflorium/local-library';
import { sharedLibrary } from '@reflorium/reference-library';
import type { Pub } from '@reflorium/shared';
import type { LocalSettings } from '../../../localSettings/common/getDefaultSettings';
import {
  type FilePub,
  followFile,
  getFileForm,
  isFromFile,
  isOwnWork,
  saysTheSame,
} from '../../common/fileReferences';
import { matchFilePubs } from './matchFilePubs';

/** Whose library a file goes into. */
export interface ImportTarget {
  /** The library's own file. */
  libraryPath: string;
  userId: string;
  /** The time by the sync clock. */
  now: number;
}

/** A reference of the last import that its file describes otherwise now. */
interface Correction {
  stored: FilePub;
  form: Pub;
  next: FilePub;
}

/**
 * Ids for new references. A reference gets the same one whenever its file returns after another file, so that documents
 * find what they cite.
 */
function createIds(userId: string, known: readonly FilePub[]) {
  const used = new Set(known.map(({ _id }) => _id));
  return ({ original_citekey, sha1 }: Pub): string => {
    const digest = createHash('sha256')
      .update(JSON.stringify([userId, original_citekey, sha1]))
      .digest('hex');
    const own = digest.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*/, '$1-$2-$3-$4-$5');
    const id = sha1 && !used.has(own) ? own : randomUUID();
    used.add(id);
    return id;
  };
}

/** Keys and hashes belong to what user and file say together. */
function follow(stored: FilePub, form: Pub): FilePub {
  const next = followFile(stored, form);
  sharedLibrary.library.Publication.autoClean(next, { readLinks: false });
  return next;
}

/** Compares a file with the last one, and makes ready what there is to write. */
async function planImport(pubs: readonly Pub[], { userId, now }: ImportTarget, model: Model) {
  const all: FilePub[] = model.getAllPubs();
  const imported = all.filter(isFromFile);
  const forms = new Map(pubs.map((pub) => [getFileForm(pub), pub]));
  const matches = matchFilePubs(imported, [...forms.keys()]);
  const makeId = createIds(userId, all);
  const added: FilePub[] = [];
  const corrections: Correction[] = [];
  for (const [form, pub] of forms) {
    const stored = matches.get(form);
    if (!stored) {
      const library = { _id: makeId(pub), created: now, owner: userId, trashed: 0, isFromFile: true };
      added.push({ ...pub, ...library });
    } else if (stored.trashed || !saysTheSame(stored, form)) {
      corrections.push({ stored, form, next: follow(stored, form) });
    }
  }
  await model.prepare('Library', [...added, ...corrections.map(({ next }) => next)]);
  const kept = new Set(matches.values());
  return { added, corrections, gone: imported.filter((pub) => !kept.has(pub) && !pub.trashed) };
}

const areSame = (a: object, b: object) => JSON.stringify(a) === JSON.stringify(b);

/**
 * Puts the references of a file in the place of the last one's: all of them, or the library stays as it was. Only what
 * differs is written. Gives the ids of what reads otherwise now.
 */
export async function putIntoLibrary(pubs: readonly Pub[], target: ImportTarget): Promise<string[]> {
  const model = new Model(target.libraryPath);
  try {
    const { added, corrections, gone } = await planImport(pubs, target, model);
    const read = (pub: FilePub): FilePub | undefined => model.getPubById(pub._id ?? '');
    const write = () => {
      const { anonymousModeSession, user_id } = model.getLocalSettings() as Partial<LocalSettings>;
      if ((anonymousModeSession?.userId ?? user_id) !== target.userId)
        throw new Error('Another user has signed in during the import');
      // Nothing of it goes to the service, so none of it is logged.
      for (const { stored, form, next } of corrections) {
        const present = read(stored);
        // The user may have edited it meanwhile.
        model.insertPub(!present || areSame(present, stored) ? next : follow(present, form), false);
      }
      for (const pub of gone) {
        const present = read(pub);
        // What was edited here is the user's, and is there again when its file is.
        if (present && isOwnWork(present)) model.updatePubs([pub._id ?? ''], { trashed: 1 }, [], false);
        else model.removePubs([pub._id ?? ''], [], false);
      }
      for (const pub of added) model.insertPub(pub, false);
    };
    if (added.length + corrections.length + gone.length > 0) model.writeAhead(() => model.write(write));
    model.tidy();
    return [...corrections.map(({ stored }) => stored), ...added].flatMap(({ _id }) => _id ?? []);
  } finally {
    model.closeDatabase();
  }
}
