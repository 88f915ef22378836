import { type KeyboardEvent, useEffect, useRef } from 'react';
import type { SelectInstance } from 'react-select';
import { Select, type SelectProps } from '../Select/Select';
import type { Loading } from './useListOnce';

export interface ListTexts {
  loading: string;
  loadingError: string;
  noResults: string;
}

interface LoadedSelectProps<Item> extends SelectProps<Item, false> {
  state: Loading<Item>['state'];
  translations: ListTexts;
  /** What a text stands for, once the list is there. */
  find(text: string): Item | undefined;
}

/**
 * A select whose options come from a list that is loaded. It takes letters at once, and the key that chooses with them
 * too: what they stand for is chosen when the list is there.
 */
export function LoadedSelect<Item>({ state, translations, find, ...rest }: LoadedSelectProps<Item>) {
  const selectRef = useRef<SelectInstance<Item, false>>(null);
  const chosenAhead = useRef('');
  useEffect(() => {
    const found = state === 'loaded' && chosenAhead.current ? find(chosenAhead.current) : undefined;
    if (found) selectRef.current?.selectOption(found);
  }, [state]);
  const handleKeyDown = ({ key, target }: KeyboardEvent) => {
    const isChoice = key === 'Enter' || key === 'Tab';
    chosenAhead.current = isChoice ? (target as HTMLInputElement).value : '';
  };
  return (
    <Select
      {...rest}
      innerRef={selectRef}
      variant="filled"
      isLoading={state === 'loading'}
      isSearchable={state !== 'failed'}
      onKeyDown={state === 'loading' ? handleKeyDown : undefined}
      loadingMessage={() => translations.loading}
      noOptionsMessage={() => (state === 'failed' ? translations.loadingError : translations.noResults)}
    />
  );
}
