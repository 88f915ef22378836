import type { Model } from '@reflorium/local-library';
import type { Pub } from '@reflorium/shared';
import type { DocPubs } from './docPubs';

/** References from a file are marked, so that the next file takes their place. */
type ImportedPub = Pub & { isFromFile?: boolean };

/** Takes the references of the last imported file out of the library. */
export function removeImportedPubs(libraryModel: Model): void {
  const imported = libraryModel.getAllPubs().filter((pub: ImportedPub) => pub.isFromFile);
  libraryModel.removePubs(imported.map(({ _id }) => _id));
}

/** Puts the references of a file in the place of the last one's: all of them, or the library stays as it was. */
export function replaceImportedPubs(
  pubs: readonly Pub[],
  { docPubs, libraryModel }: { docPubs: DocPubs; libraryModel: Model },
): void {
  libraryModel.write(() => {
    removeImportedPubs(libraryModel);
    for (const pub of pubs) docPubs.insertLibraryPub({ ...pub, isFromFile: true } as ImportedPub);
  });
}
