import { randomUUID } from 'node:crypto';
import { Model } from '@reflorium/local-library';
import { sharedLibrary } from '@reflorium/reference-library';
import type { Pub } from '@reflorium/shared';
import type { LocalSettings } from '../../../localSettings/common/getDefaultSettings';
import { type FilePub, followFile, isFromFile, isPutAside, saysTheSame } from '../../common/fileReferences';
import { findMerged, matchFilePubs } from './matchFilePubs';

/** The library that a file goes into, and its user. */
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
  read: Pub;
  next: FilePub;
}

/** Keys and hashes belong to what user and file say together. */
function follow(stored: FilePub, read: Pub): FilePub {
  const { fileForm, firstForm, ...next } = followFile(stored, read);
  sharedLibrary.library.Publication.autoClean(next, { readLinks: false });
  return { ...next, fileForm, firstForm };
}

/** Compares a file with those before it, and makes ready what there is to write. */
async function planImport(pubs: readonly Pub[], { userId, now }: ImportTarget, model: Model) {
  const imported: FilePub[] = model.getAllPubs().filter(isFromFile);
  const present = imported.filter((pub) => !isPutAside(pub));
  const aside = new Set(imported.filter(isPutAside));
  const matches = matchFilePubs([...present, ...aside], pubs);
  const library = { created: now, owner: userId, trashed: 0, isFromFile: true };
  const added: FilePub[] = [];
  const corrections: Correction[] = [];
  const returned: FilePub[] = [];
  for (const read of pubs) {
    const stored = matches.get(read);
    if (!stored) added.push({ ...read, ...library, _id: randomUUID() });
    else if (!saysTheSame(stored, read)) corrections.push({ stored, read, next: follow(stored, read) });
    else if (aside.has(stored)) returned.push(stored);
  }
  await model.prepare('Library', [...added, ...corrections.map(({ next }) => next)]);
  const kept = new Set(matches.values());
  const gone = present.filter((pub) => !kept.has(pub));
  return { added, corrections, returned, gone, merged: findMerged(gone, matches) };
}

/** The back end has the library open too, and tells the user of a rescue. So it alone saves a damaged one. */
const leaveDamage = (_message: string, error: unknown) => {
  throw error;
};

const idsOf = (pubs: readonly Pub[]): string[] => pubs.flatMap(({ _id }) => _id ?? []);
const areSame = (a: object, b: object) => JSON.stringify(a) === JSON.stringify(b);

/**
 * Puts the references of a file in the place of the last one's: all of them, or the library stays as it was. Only what
 * differs is written. Gives the ids of what reads otherwise now.
 */
export async function putIntoLibrary(pubs: readonly Pub[], target: ImportTarget): Promise<string[]> {
  const model = new Model(target.libraryPath, undefined, leaveDamage);
  try {
    const { added, corrections, returned, gone, merged } = await planImport(pubs, target, model);
    const changed = [...added, ...returned, ...corrections.map(({ stored }) => stored), ...merged.keys()];
    const write = () => {
      const { anonymousModeSession } = model.getLocalSettings() as Partial<LocalSettings>;
      // An account, even one that the user has returned to, takes no file.
      if (anonymousModeSession?.userId !== target.userId)
        throw new Error('Another user has signed in during the import');
      // Nothing of it goes to the service, so none of it is logged.
      model.updatePubs(idsOf(gone), { trashed: 1 }, [], false);
      model.updatePubs(idsOf(returned), { trashed: 0 }, [], false);
      for (const pub of gone) {
        const mergedInto = merged.get(pub)?._id ?? '';
        const change = { _id: pub._id ?? '', mergedInto };
        if (mergedInto !== (pub.mergedInto ?? '')) model.updatePub(change, false);
      }
      for (const { stored, read, next } of corrections) {
        const present = model.getPubById(stored._id ?? '');
        // The user may have edited it meanwhile.
        model.insertPub(!present || areSame(present, stored) ? next : follow(present, read), false);
      }
      for (const pub of added) model.insertPub(pub, false);
    };
    if (changed.length + gone.length > 0) model.writeAhead(() => model.write(write));
    model.tidy();
    return idsOf(changed);
  } finally {
    model.closeDatabase();
  }
}
