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
}

/** A select whose options come from a list that is loaded. It takes letters at once, and finds with them when the list is there. */
export const LoadedSelect = <Item,>({ state, translations, ...rest }: LoadedSelectProps<Item>) => (
  <Select
    {...rest}
    variant="filled"
    isLoading={state === 'loading'}
    isSearchable={state !== 'failed'}
    loadingMessage={() => translations.loading}
    noOptionsMessage={() => (state === 'failed' ? translations.loadingError : translations.noResults)}
  />
);
