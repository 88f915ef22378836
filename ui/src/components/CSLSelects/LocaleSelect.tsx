import { useMemo } from 'react';
import { createFilter } from 'react-select';
import type { InputSize } from '../TextInput/TextInput.styles';
import { type ListTexts, LoadedSelect } from './LoadedSelect';
import { useListOnce } from './useListOnce';

export interface LocaleListItem {
  _id: string;
  /** The locale's own name, then its English one. */
  names: readonly string[];
}

export interface LocaleSelectProps {
  'aria-label'?: string;
  inputSize?: InputSize;
  /** Called once. */
  loadLocaleList: () => Promise<readonly LocaleListItem[]>;
  onChange: (locale: LocaleListItem) => void;
  selectedLocaleId: string;
  translations: ListTexts & { defaultLocale: string };
}

const filterOption = createFilter<LocaleListItem>({
  stringify: ({ data }) => [...data.names, data._id].join(' '),
});

export function LocaleSelect(props: LocaleSelectProps) {
  const { onChange, selectedLocaleId, translations } = props;
  const { state, list } = useListOnce(props.loadLocaleList);
  const locales = useMemo(
    () => (state === 'loaded' ? [{ _id: 'default', names: [translations.defaultLocale] }, ...list] : []),
    [state, list, translations.defaultLocale],
  );
  return (
    <LoadedSelect
      state={state}
      translations={translations}
      aria-label={props['aria-label']}
      inputSize={props.inputSize}
      options={locales}
      value={locales.find(({ _id }) => _id === selectedLocaleId) ?? null}
      filterOption={filterOption}
      getOptionLabel={({ names }) => names[0] ?? ''}
      getOptionValue={({ _id }) => _id}
      onChange={(locale) => {
        if (locale && locale._id !== selectedLocaleId) onChange(locale);
      }}
    />
  );
}
