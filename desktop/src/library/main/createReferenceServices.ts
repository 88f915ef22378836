import type { Model } from '@reflorium/local-library';
import { referenceModel } from '@reflorium/reference-library/model';
import { Duplicates, Fields } from '@reflorium/shared';
import type { UserData } from '../../session/common/selectors';
import { createDocPubs } from './docPubs';
import { createDuplicateFinder } from './duplicates';

/** What the back end does with references, wherever they come from. */
export function createReferenceServices(libraryModel: Model, getUserData: () => UserData) {
  const duplicateFinder = createDuplicateFinder(new Duplicates(referenceModel), libraryModel);
  return {
    duplicateFinder,
    docPubs: createDocPubs({ libraryModel, getUserData, ...duplicateFinder }),
    /** Tells what changed between two versions of a reference. */
    fieldsCoder: new Fields(referenceModel),
  };
}

export type ReferenceServices = ReturnType<typeof createReferenceServices>;
