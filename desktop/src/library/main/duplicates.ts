import { likelyKeys, type Model } from '@reflorium/local-library';
import type { DuplicateMap, Duplicates, LibraryLookup, Pub } from '@reflorium/shared';

export interface DuplicateQuery {
  doc?: readonly Pub[];
  lib?: readonly Pub[];
  web?: readonly Pub[];
  libraryExistsFn?: LibraryLookup;
}

export const createDuplicateFinder = (
  rules: Pick<Duplicates, 'getDuplicates'>,
  libraryModel: Pick<Model, 'getPubsByIdList'>,
) => ({
  findDuplicates: ({ doc, lib, web, libraryExistsFn }: DuplicateQuery): DuplicateMap =>
    rules.getDuplicates(doc, lib, web, libraryExistsFn),

  /**
   * Cheap enough to ask for each of many references: no record is read that shares neither an identity key nor title and
   * name. What lies in the trash is not the user's any more.
   */
  getLibraryCandidates: (record: Pub): Pub[] =>
    libraryModel
      .getPubsByIdList({ id_list: likelyKeys(record) }, { decode: true })
      .filter(({ trashed }) => !trashed),
});

export type DuplicateFinder = ReturnType<typeof createDuplicateFinder>;
