import { type Model, SyncClient } from '@reflorium/local-library';

/** The sync client of the present attempt, and the way to end the cycle that it belongs to. */
export function createLibrarySync(libraryModel: Model) {
  let client = new SyncClient(libraryModel);
  const waiting = new Set<() => void>();
  return {
    getClient: () => client,
    /** A client that has failed is used no more. */
    replaceClient(): void {
      client.removeAllListeners();
      client = new SyncClient(libraryModel);
    },
    /** Ends the cycle at once, wherever it is: the library is about to become somebody else's. */
    cancel(): void {
      client.cancelRequest();
      for (const tell of waiting) tell();
      waiting.clear();
    },
    untilCancelled: (): Promise<true> =>
      new Promise((resolve) => {
        waiting.clear();
        waiting.add(() => resolve(true));
      }),
  };
}

export type LibrarySync = ReturnType<typeof createLibrarySync>;
