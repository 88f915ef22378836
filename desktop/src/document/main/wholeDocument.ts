import { setTimeout as wait } from 'node:timers/promises';
import { sharedLibrary } from '@reflorium/reference-library';
import { cleanCitekey, type DocPub, generateCitekey, type Pub } from '@reflorium/shared';
import type { Ownership } from '../../docSettings/common/actions';
import { DocProcessorCancelledError } from '../../errors/common/namedErrors';
import { diffToLibraryUpdate } from '../../library/main/docPubs';
import { diffFromLibrary, pickNewPub, withoutPrivateNote } from '../../library/main/pickWork';
import { logger } from '../../logger/common/logger';
import { repeatSearch } from '../../search/main/repeatSearch';
import type { CitedWorks } from './createCitedWorks';
import type { DocumentAction } from './documentAction';
import type { DocumentReferences } from './documentReferences';
import type { DocumentServices } from './documentServices';
import { prepareSearch } from './searchReferences';

/** Gives each reference a key of its own, as the entries of a BibTeX file need one. */
async function addCitekeys(pubs: readonly Pub[]): Promise<Pub[]> {
  const used = new Set<string>();
  const keyed: Pub[] = [];
  for (const { user_citekey, citekey, ...pub } of pubs) {
    const own = cleanCitekey(user_citekey) || cleanCitekey(citekey);
    const key = own && !used.has(own) ? own : await generateCitekey(pub, (one) => used.has(one));
    used.add(key);
    keyed.push({ ...pub, citekey: key });
  }
  return keyed;
}

/** What this needs of the document's processor. */
interface DocumentParts extends Pick<CitedWorks, 'refreshReported' | 'replacePubs'> {
  getAction(): DocumentAction | undefined;
  references: DocumentReferences;
}

/** What can be asked of a document as a whole, or done to all of its references. */
export function createWholeDocument(
  document: DocumentParts,
  { docPubs, fieldsCoder, libraryModel, store }: DocumentServices,
) {
  async function ensureAll(): Promise<void> {
    const action = document.getAction();
    if (!action) throw new DocProcessorCancelledError();
    await action.ensurePubs();
  }

  let willRepeat = false;
  /** The dialog searches once more when Word has sent all. If the action ends before, whoever has ended it sees to that. */
  async function repeatAfter(complete: Promise<void>): Promise<void> {
    if (willRepeat) return;
    willRepeat = true;
    const isComplete = await complete.then(
      () => true,
      () => false,
    );
    willRepeat = false;
    if (isComplete) repeatSearch(store);
  }

  /** Does without an answer when Word does not send what is needed. */
  async function attempt<Value>(name: string, work: () => Promise<Value>): Promise<Value | undefined> {
    try {
      return await work();
    } catch (error) {
      logger.log.error(`[DOC] ${name}: ${error instanceof Error ? error.message : error}`);
      return undefined;
    }
  }

  const takeIn = (pub: DocPub) => docPubs.insertLibraryPub(pickNewPub(withoutPrivateNote(pub)));

  /** The reference as it is to stand in the document from now on. */
  function changePubOwnership(pub: DocPub, ownership: Ownership, keepLibraryVersion: boolean): DocPub {
    if (ownership !== 'library') return docPubs.makeLocal(pub);
    const libraryPub = docPubs.findLibraryPub(pub);
    if (!libraryPub) return takeIn(pub);
    if (keepLibraryVersion) return libraryPub;
    const update = diffToLibraryUpdate(diffFromLibrary(fieldsCoder, libraryPub, pub));
    return docPubs.updateLibraryPub(libraryPub, update);
  }

  async function hasAnyClusters(): Promise<boolean> {
    const count = await attempt('hasAnyClusters', async () => {
      const action = document.getAction();
      if (!action) throw new DocProcessorCancelledError();
      await action.ensureClusterList();
      return action.clusters.size;
    });
    return Boolean(count);
  }

  /** All references, as soon as Word has sent them. */
  async function getCompletePubData(): Promise<DocPub[]> {
    await ensureAll();
    return document.references.getAll();
  }

  return {
    hasAnyClusters,
    /** Another citation than the one that is being made. */
    async hasCompleteClusters(): Promise<boolean> {
      if (!(await hasAnyClusters())) return false;
      const action = document.getAction();
      return Boolean(action && (action.clusters.size > 1 || !action.newClusterId));
    },

    /**
     * The references in which each word begins a keyword, and all references. Word may take long to send those of a thesis:
     * after the limit, in ms, what is known has to do, and the dialog's search is repeated once they are there.
     */
    async searchDocument(
      query: string,
      limit?: number,
    ): Promise<{ docResults: DocPub[]; docPubs: DocPub[] }> {
      // The same holds until Word has joined what the user does, and for further letters of a search that was late.
      const isKnown = document.references.clusterCount >= 2 || !document.getAction();
      if (!isKnown && !(willRepeat && limit !== undefined)) {
        const complete = ensureAll();
        const isLate = await (limit === undefined
          ? complete
          : Promise.race([complete, wait(limit, 'late' as const)]));
        if (isLate) repeatAfter(complete);
      }
      // A work that was corrected elsewhere would stand there twice, once as it was.
      await document.refreshReported();
      if (query) await prepareSearch(document.references.getAll());
      return { docResults: document.references.search(query), docPubs: document.references.getAll() };
    },

    getCompletePubData,

    /** So that the first search in a long document is as quick as the next ones. */
    prepareSearch: () => prepareSearch(document.references.getAll()),

    async changeOwnershipBulk(ownership: Ownership, keepLibraryVersion: boolean): Promise<void> {
      const pubs = (await attempt('changeOwnershipBulk', getCompletePubData)) ?? [];
      // A failure leaves library and document as they were.
      const changed = libraryModel.write(() =>
        pubs.map(
          (pub) => [pub.source_id ?? '', changePubOwnership(pub, ownership, keepLibraryVersion)] as const,
        ),
      );
      for (const [sourceId, pub] of changed) document.replacePubs(sourceId, pub);
    },

    async exportTo(format: string): Promise<{ formattedOutput: string; totalReferences: number }> {
      await ensureAll();
      const pubs = document.references.getAll();
      const { Bibtex, Ris } = sharedLibrary.format;
      const formattedOutput =
        format === 'bibtex' ? Bibtex.doWrite(await addCitekeys(pubs)) : Ris.doWrite(pubs);
      return { formattedOutput, totalReferences: pubs.length };
    },

    /** Files the document's works in the library, which takes in those that it lacks. */
    async moveTo({ folders, labels }: { folders: string[]; labels: string[] }): Promise<number> {
      await ensureAll();
      const pubs = document.references.getAll();
      libraryModel.write(() => {
        const ids = pubs.flatMap((pub) => {
          const libraryPub = docPubs.findLibraryPub(pub) ?? takeIn(pub);
          return libraryPub.source_id ?? [];
        });
        if (folders.length > 0) libraryModel.pushOrPullCollections(ids, 'folders', 'push', folders);
        if (labels.length > 0) libraryModel.pushOrPullCollections(ids, 'labels', 'push', labels);
      });
      return pubs.length;
    },
  };
}
