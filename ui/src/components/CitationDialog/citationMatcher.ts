import { type DocPub, Duplicates, type OnlinePub } from '@reflorium/shared';

/** What the dialog uses of the shared library. */
export type IdentityLibrary = ConstructorParameters<typeof Duplicates>[0];

/** Tells works apart: a reference has another id in each list that it comes in. */
export function createCitationMatcher(library: IdentityLibrary) {
  const duplicates = new Duplicates(library);

  /** Those of the results that are among the citations. All are compared at once, which takes a fraction of the time. */
  function findCited(results: readonly OnlinePub[], citations: readonly DocPub[]): ReadonlySet<OnlinePub> {
    if (results.length === 0 || citations.length === 0) return new Set();
    const ids = new Set(citations.map(({ _id }) => _id));
    const found = duplicates.getDuplicates(citations, results);
    return new Set(results.filter(({ _id }) => ids.has(_id) || (found[_id ?? '']?.doc.length ?? 0) > 0));
  }

  const isSameCitation = (one: DocPub, other: DocPub): boolean =>
    one === other || findCited([one], [other]).size > 0;

  const areEqualCitations = (some: readonly DocPub[], others: readonly DocPub[]): boolean =>
    some === others ||
    (some.length === others.length && some.every((pub, place) => isSameCitation(pub, others[place]!)));

  return { findCited, isSameCitation, areEqualCitations };
}

export type CitationMatcher = ReturnType<typeof createCitationMatcher>;
