import type { Ref } from 'react';
import type { LookupElement } from './LookupDropdown/lookupRows';
import type { SearchChip, SearchFilter, SearchObject } from './searchObject';

/** Texts of the lists under the field. Missing ones are empty. */
export interface DisplayedTexts {
  actionText?: string;
  filter?: { title?: string; subtitle?: string; divider?: string };
  lookup?: { default?: string; noResults?: string; typesTitle?: Readonly<Record<string, string>> };
  dropdown?: { dismiss?: string };
}

/** A list that the keys of the field move through, for screen readers: the ids of its element and of the marked option. */
export interface FieldList {
  id: string;
  activeOption: string | undefined;
}

export interface AdvancedSearchProps {
  /** What screen readers call the field. */
  label?: string | undefined;
  /** The list of results, while there is one. */
  resultList?: FieldList | undefined;
  /** The least size of a text that is searched for or looked up. */
  charactersToTriggerSearch: number;
  /** Without filters the field is a plain one. */
  filters?: readonly SearchFilter[] | undefined;
  lookupResults?: readonly LookupElement[] | undefined;
  displayedTexts?: DisplayedTexts | undefined;
  /** Its text is taken over at first; when it goes, the field is emptied. */
  searchObject?: SearchObject | undefined;
  placeholder?: string | undefined;
  disabled?: boolean | undefined;
  isLoading?: boolean | undefined;
  inputRef?: Ref<HTMLInputElement> | undefined;
  disableAutoFocus?: boolean;
  allowPhraseSearch?: boolean;
  allowNegativeSearch?: boolean;
  displayHint?: boolean;
  /** From outside; taken over when they change, if the field is to follow them. */
  chips?: readonly SearchChip[];
  updatableChips?: boolean;
  openSlashMode?: boolean;
  shouldSetPlainTextQuery?: boolean;
  className?: string;

  onSearchQueryChange: (searchObject: SearchObject) => void;
  /** There is nothing to search for. The text may still be there. */
  onSearchResultsClear: (searchObject: SearchObject) => void;
  onSearchTermsClear: () => void;
  onLookupSearchTrigger?: ((text: string) => void) | undefined;
  onLookupClear?: (() => void) | undefined;
  onFilterSelected?: ((id: string) => void) | undefined;
  onSlashCommandStart?: () => void;
  onSlashCommandEnd?: () => void;
  onUpDownKey?: (combination: string, event: KeyboardEvent) => void;
  onEnterKey?: (event: KeyboardEvent) => void;
  onPlusKey?: (event: KeyboardEvent) => void;
  onEscKey?: (event: KeyboardEvent) => void;
  onInputBlur?: (chips: readonly SearchChip[], text: string, slashMode: boolean) => void;
  onInputFocus?: () => void;
  onExternalChipsChanged?: () => void;
}
