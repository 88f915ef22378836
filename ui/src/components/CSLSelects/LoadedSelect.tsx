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

/** A select whose options come from a list that is loaded. Once it has them, it starts anew. */
export const LoadedSelect = <Item,>({ state, translations, ...rest }: LoadedSelectProps<Item>) => (
  <Select
    {...rest}
    key={state}
    variant="filled"
    isLoading={state === 'loading'}
    isSearchable={state === 'loaded'}
    loadingMessage={() => translations.loading}
    noOptionsMessage={() => (state === 'failed' ? translations.loadingError : translations.noResults)}
  />
);
