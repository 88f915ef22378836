import type { DocPub } from '@reflorium/shared';
import { doInSlices } from '../../../utils/common/doInSlices';
import type { DocumentServices } from '../documentServices';

/** A library reference that has changed through a sync, an import or an edit. */
export interface LibraryChange {
  id: string;
  updated: number;
}

interface FollowingDocument {
  /** Returns all copies of library references in the document. */
  getCopies(): readonly DocPub[];
  /** Replaces all copies of a library reference in the document with a new version. */
  replacePubs(sourceId: string, pub: DocPub): void;
}

/** Keeps a document's references in line with the library. */
export function createLibraryFollower(
  { getCopies, replacePubs }: FollowingDocument,
  docPubs: DocumentServices['docPubs'],
) {
  /** Whether all of the document's references have been compared with the library. */
  let isCompared = false;
  /** The changes that were reported and not applied yet. */
  let changes: readonly LibraryChange[] = [];

  /** Replaces references with the library's versions. `findVersion` returns these, or an empty list for no change. */
  async function update(findVersion: (pub: DocPub) => readonly DocPub[]): Promise<void> {
    const versions = new Map<string, DocPub>();
    const copies = new Map(getCopies().map((pub) => [pub._id, pub]));
    await doInSlices(copies.values(), (pub) => {
      const { source_id = '' } = pub;
      const [version] = versions.has(source_id) ? [] : findVersion(pub);
      if (version) versions.set(source_id, version);
    });
    await doInSlices(versions, ([sourceId, version]) => replacePubs(sourceId, version));
  }

  function applyChanges(): Promise<void> {
    const ids = new Set(changes.map(({ id }) => id));
    return update((pub) => docPubs.getUpdatedDocPubs([pub], ids));
  }

  /** Applies the library's changes. They stay, even if the run that asked for them fails. */
  async function refresh(): Promise<void> {
    if (isCompared && changes.length === 0) return;
    const applied = changes;
    await (isCompared ? applyChanges() : update((pub) => docPubs.getOutdatedDocPubs([pub])));
    isCompared = true;
    changes = changes.filter((change) => !applied.includes(change));
  }

  return {
    refresh,

    /**
     * Like `refresh`, but applies only reported changes, which is quick. The first formatting still compares all
     * references.
     */
    async refreshReported(): Promise<void> {
      if (isCompared) await refresh();
      else if (changes.length > 0) await applyChanges();
    },

    /** Notes changed library references for the next formatting. */
    noteLibraryChanges(reported: readonly LibraryChange[]): void {
      const latest = new Map(changes.map((change) => [change.id, change]));
      for (const change of reported) {
        const known = latest.get(change.id);
        if (!known || known.updated < change.updated) latest.set(change.id, change);
      }
      changes = [...latest.values()];
    },

    noteCompared(): void {
      isCompared = true;
    },
  };
}
