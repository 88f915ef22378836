import type { Model } from '@reflorium/local-library';
import { isFromFile, isOwnWork, withoutFile } from '../common/fileReferences';

/** Takes the references of the last imported file out of the library. What was edited here stays as the user's own. */
export function removeImportedPubs(libraryModel: Model): void {
  libraryModel.write(() => {
    const imported = libraryModel.getAllPubs().filter(isFromFile);
    // The service has never heard of them.
    libraryModel.removePubs(
      imported.map(({ _id }) => _id),
      [],
      false,
    );
    const owner = String(libraryModel.getLocalSettings().user_id ?? '');
    for (const pub of imported.filter(isOwnWork)) libraryModel.insertPub({ ...withoutFile(pub), owner });
  });
}
