import type { Model } from '@reflorium/local-library';
import { sharedLibrary } from '@reflorium/reference-library';
import { Duplicates, Fields } from '@reflorium/shared';
import type { UserData } from '../../auth/common/selectors';
import { createDocPubs } from './docPubs';
import { createDuplicateFinder } from './duplicates';

/** What the back end does with references, wherever they come from. */
export function createReferenceServices(libraryModel: Model, getUserData: () => UserData) {
  const duplicateFinder = createDuplicateFinder(new Duplicates(sharedLibrary), libraryModel);
  return {
    duplicateFinder,
    docPubs: createDocPubs({ libraryModel, getUserData, ...duplicateFinder }),
    /** Tells what changed between two versions of a reference. */
    fieldsCoder: new Fields(sharedLibrary),
  };
}

export type ReferenceServices = ReturnType<typeof createReferenceServices>;
