import {
  type CollectionRecord,
  type CollectionsForLibrary,
  getActiveLibraryId,
  getIsLibraryItemSelected,
  isLibrary,
} from './collections';

export type Choice = readonly CollectionRecord[];

/** One choice never mixes libraries, nor a library with what it holds: the newer one replaces the other. */
export function addToChoice(
  chosen: Choice,
  item: CollectionRecord,
  { held, multiple, isNew = false }: { held: CollectionsForLibrary; multiple: boolean; isNew?: boolean },
): Choice {
  const isElsewhere =
    !isNew && chosen.length > 0 && getActiveLibraryId([item], held) !== getActiveLibraryId(chosen, held);
  if (!multiple || isLibrary(item) || getIsLibraryItemSelected(chosen) || isElsewhere) return [item];
  return [...chosen, item];
}

const isUnsaved = ({ _id }: CollectionRecord) => _id.startsWith('new_');

/** Takes over what the host wants chosen. Collections that it hasn't saved yet stay while others of their kind do. */
export function mergeInitialItems(
  chosen: Choice,
  initial: Choice,
  allCollections: readonly CollectionRecord[],
): Choice {
  const kept = chosen
    .filter(
      (item) =>
        isUnsaved(item) &&
        initial.some(
          (other) =>
            isUnsaved(other) &&
            other.collectionType === item.collectionType &&
            other._id !== item._id &&
            other.cName !== item.cName,
        ),
    )
    .map((item) => allCollections.find(({ _id }) => _id === item._id) ?? item);
  const all = [...kept, ...initial];
  const items = all.filter(({ _id }, place) => all.findIndex((item) => item._id === _id) === place);
  return items.length > 1 ? items.filter((item) => !isLibrary(item)) : items;
}
