import type { Model } from '@reflorium/local-library';
import type { Pub } from '@reflorium/shared';
import { getUserDataOrThrow } from '../../auth/common/selectors';
import { AuthError } from '../../errors/common/namedErrors';
import type { RootState } from '../../store/common/rootReducer';
import { type FilePub, isFromFile } from '../common/fileReferences';
import type { DocPubs } from './docPubs';

/** Takes the references of the last imported file out of the library. */
export function removeImportedPubs(libraryModel: Model): void {
  const imported = libraryModel.getAllPubs().filter(isFromFile);
  libraryModel.removePubs(imported.map(({ _id }) => _id));
}

interface ImportServices {
  docPubs: DocPubs;
  libraryModel: Model;
  store: { getState(): RootState };
}

/** Puts the references of a file in the place of the last one's: all of them, or the library stays as it was. */
export async function replaceImportedPubs(
  pubs: readonly Pub[],
  { docPubs, libraryModel, store }: ImportServices,
): Promise<void> {
  const getUserId = () => getUserDataOrThrow(store.getState()).userId;
  const owner = getUserId();
  const createFilePub = (pub: Pub): FilePub => ({ ...docPubs.createLibraryPub(pub), isFromFile: true });
  const records = pubs.map(createFilePub);
  // More than half of the work, and others have their turns meanwhile.
  await libraryModel.prepare('Library', records);
  if (getUserId() !== owner) throw new AuthError('Another user has signed in during the import');
  libraryModel.write(() => {
    removeImportedPubs(libraryModel);
    for (const record of records) libraryModel.insertPub(record);
  });
}
