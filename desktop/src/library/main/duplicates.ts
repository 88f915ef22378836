import { identityKeys, type Model } from '@reflorium/local-library';
import type { Pub } from '@reflorium/shared';

/** The ids of a reference's duplicates: in the document, in the library, and among online results. */
export type DuplicateEntry = Record<'doc' | 'lib' | 'web', string[]>;
export type DuplicateMap = Record<string, DuplicateEntry>;

/** Gives the library references that may be the same work as an online result. */
type LibraryLookup = (record: Pub) => Pub[];

/** The rules that tell whether references are the same work. */
export interface DuplicateRules {
  getDuplicates(
    doc?: readonly Pub[],
    lib?: readonly Pub[],
    web?: readonly Pub[],
    libraryExistsFn?: LibraryLookup,
  ): DuplicateMap;
}

export interface DuplicateQuery {
  doc?: readonly Pub[];
  lib?: readonly Pub[];
  web?: readonly Pub[];
  libraryExistsFn?: LibraryLookup;
}

export const createDuplicateFinder = (rules: DuplicateRules, libraryModel: Model) => ({
  findDuplicates: ({ doc, lib, web, libraryExistsFn }: DuplicateQuery): DuplicateMap =>
    rules.getDuplicates(doc, lib, web, libraryExistsFn),

  /** Cheap enough to ask for each of many references: no record is read that shares no identity key. */
  getLibraryCandidates: (record: Pub): Pub[] =>
    libraryModel.getPubsByIdList({ id_list: identityKeys(record) }, { decode: true }),
});

export type DuplicateFinder = ReturnType<typeof createDuplicateFinder>;
