import { useEffect, useRef, useState } from 'react';
import { addToChoice, type Choice, mergeInitialItems } from './choice';
import { type CollectionRecord, type CollectionsForLibrary, getActiveLibraryId } from './collections';
import type { SelectionBoxProps } from './SelectionBox.props';

const nothing: Choice = [];

interface ChoiceOptions
  extends Pick<
    SelectionBoxProps,
    'allCollections' | 'defaultCollections' | 'initialSelectedItems' | 'onSelectionUpdate'
  > {
  held: CollectionsForLibrary;
  multiple: boolean;
  /** The row of a library, where the list shows it and there are several. */
  findLibraryRow: (libraryId: string) => CollectionRecord | undefined;
}

/** What is chosen. The host hears of every change. */
export function useChoice(options: ChoiceOptions) {
  const { initialSelectedItems: initial = nothing, held, multiple } = options;
  const [chosen, setChosen] = useState<Choice>(initial);
  /** A collection that is being made may come when the choice is another one already. */
  const latest = useRef({ chosen, options });
  latest.current.options = options;

  const change = (next: Choice) => {
    const { defaultCollections = nothing, findLibraryRow, onSelectionUpdate } = latest.current.options;
    const libraryRow =
      next.length === 0 ? findLibraryRow(getActiveLibraryId(latest.current.chosen, held)) : undefined;
    const full = next.length > 0 ? next : libraryRow ? [libraryRow] : defaultCollections;
    latest.current.chosen = full;
    setChosen(full);
    onSelectionUpdate?.(full, getActiveLibraryId(full, held));
  };

  const initialText = JSON.stringify(initial);
  // Only another wish of the host changes the choice.
  useEffect(() => {
    const { chosen: present } = latest.current;
    const merged = mergeInitialItems(present, initial, options.allCollections);
    if (JSON.stringify(merged) !== JSON.stringify(present)) change(merged);
  }, [initialText]);

  return {
    chosen,
    change,
    add: (item: CollectionRecord, isNew = false) =>
      change(addToChoice(latest.current.chosen, item, { held, multiple, isNew })),
  };
}
