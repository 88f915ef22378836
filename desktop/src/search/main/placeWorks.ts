import type { DocPub, DuplicateMap } from '@reflorium/shared';

/** What one page of a search has to give places to. */
export interface FoundWorks {
  /** All references of the document. */
  docPubs: readonly DocPub[];
  /** Of these the ones that were found. Later pages have none. */
  docResults: readonly DocPub[];
  /** One page of what the library has found. */
  libraryResults: readonly DocPub[];
  /** What the library has found for all pages. */
  libraryIds: readonly string[];
  isLibraryFirst: boolean;
  /** What stands on the pages above. */
  above: readonly DocPub[];
}

/** Gives the duplicates within one list, each pair under the id of its first reference. */
type FindDuplicates = (query: { lib: readonly DocPub[] }) => DuplicateMap;

/** Knows each work by the first of these references to it. */
function createWorks(pubs: readonly DocPub[], findDuplicates: FindDuplicates) {
  const duplicates = findDuplicates({ lib: pubs });
  const works = new Map<string | undefined, DocPub>();
  for (const pub of pubs) {
    const work = works.get(pub._id) ?? pub;
    for (const id of [pub._id, ...(duplicates[pub._id ?? '']?.lib ?? [])])
      if (!works.has(id)) works.set(id, work);
  }
  return (pub: DocPub): DocPub => works.get(pub._id) ?? pub;
}

/**
 * Gives each work one place, where it shows as the document has it: on the pages above, else in the list that stands first.
 * Behind the library's first page stands only what no page of the library has.
 */
export function placeWorks(
  { docPubs, docResults, libraryResults, libraryIds, isLibraryFirst, above }: FoundWorks,
  findDuplicates: FindDuplicates,
): { docResults: DocPub[]; results: DocPub[] } {
  const workOf = createWorks([...docPubs, ...above, ...libraryResults], findDuplicates);
  const placed = new Set(above.map(workOf));
  const place = (pubs: readonly DocPub[]): DocPub[] => {
    const works = [...new Set(pubs.map(workOf))].filter((work) => !placed.has(work));
    for (const work of works) placed.add(work);
    return works;
  };
  if (!isLibraryFirst) return { docResults: place(docResults), results: place(libraryResults) };

  const inLibrary = new Set(libraryIds);
  // What is the document's own may read otherwise than in the library.
  const isOwn = ({ docExtraData, source_id = '' }: DocPub) =>
    docExtraData?.isLocal || !inLibrary.has(source_id);
  const results = place(libraryResults);
  return { results, docResults: place(docResults.filter(isOwn)) };
}
