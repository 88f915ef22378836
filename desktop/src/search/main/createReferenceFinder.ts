import { createRanking, Utils } from '@reflorium/local-library';
import type { DocPub } from '@reflorium/shared';
import { isFromFile } from '../../library/common/fileReferences';
import { isAnonymousMode } from '../../session/common/selectors';
import type { Services } from '../../store/main/services';
import { cleanSearchQuery } from './cleanSearchQuery';
import { placeWorks } from './placeWorks';

/** How long the library's results wait for those of a document that Word is still sending, in ms. */
const TIME_FOR_WORD = 200;

/** What the first page of a search has decided for the later ones, whatever becomes of library and document meanwhile. */
interface Search {
  query: string;
  first?: {
    /** The library has found what was more likely meant, and stands above the document. */
    isLibraryFirst: boolean;
    libraryIds: readonly string[];
  };
  /** What stands on each page. */
  pages: DocPub[][];
}

/** Without an account, documents follow what comes from a file. All else that they cite is their own. */
const markOwnAsLocal = (pub: DocPub): DocPub =>
  isFromFile(pub) ? pub : { ...pub, docExtraData: { ...pub.docExtraData, isLocal: true } };

/** Whether the library's first hit fits a search better than the document's. */
function fitsBetter(
  libraryHit: DocPub | undefined,
  documentHit: DocPub | undefined,
  search: string,
): boolean {
  if (!libraryHit || !documentHit) return false;
  const ranks = createRanking([libraryHit, documentHit].map(Utils.makeHeading))(search);
  return (ranks[0] ?? 0) < (ranks[1] ?? 0);
}

type FinderServices = Pick<Services, 'store' | 'word' | 'docPubs' | 'duplicateFinder' | 'libraryModel'>;

/** Searches document and library, and goes on with the last search when more of it is asked for. */
export function createReferenceFinder(services: FinderServices) {
  const { store, word, docPubs, duplicateFinder, libraryModel } = services;
  let last: Search | undefined;

  return async function findReferences(typed: string, page: number) {
    const query = cleanSearchQuery(typed);
    // Of signs alone nothing is left to look for, and that would be found in every reference.
    if (!query) return { docResults: [], results: [], hasMore: false, isLibraryFirst: false };
    // A search that ends late must not take the place of the next one, so this is noted before anything is waited for.
    const search: Search = page > 1 && last?.query === query ? last : { query, pages: [] };
    last = search;

    const document = await word.getCurrentDocProcessor().searchDocument(query, TIME_FOR_WORD);
    await libraryModel.prepareSearch();
    const { libraryResults, hasMore, libraryIds } = docPubs.searchLibrary(
      query,
      page,
      search.first?.libraryIds,
    );
    search.first ??= {
      libraryIds,
      isLibraryFirst: fitsBetter(libraryResults[0], document.docResults[0], query),
    };

    const placed = placeWorks(
      {
        ...search.first,
        libraryResults,
        docPubs: document.docPubs,
        docResults: page === 1 ? document.docResults : [],
        above: search.pages.slice(0, page - 1).flat(),
      },
      duplicateFinder.findDuplicates,
    );
    search.pages[page - 1] = [...placed.docResults, ...placed.results];
    const cited = new Set(document.docPubs);
    const results = isAnonymousMode(store.getState())
      ? placed.results.map((pub) => (cited.has(pub) ? pub : markOwnAsLocal(pub)))
      : placed.results;
    return { docResults: placed.docResults, results, hasMore, isLibraryFirst: search.first.isLibraryFirst };
  };
}

export type FindReferences = ReturnType<typeof createReferenceFinder>;
