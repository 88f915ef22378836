import { type CiteOptions, firstOfBurst } from '@reflorium/shared';
import { type ChangeEvent, useRef, useState } from 'react';
import type { DialogEvent, TrackedOption } from '../tracking';

const citeTypes = [
  'Book',
  'Chapter',
  'Column',
  'Figure',
  'Folio',
  'Issue',
  'Line',
  'Note',
  'Opus',
  'Page',
  'Paragraph',
  'Part',
  'Section',
  'Sub verbo',
  'Verse',
  'Volume',
];

export interface LocatorLabel {
  label: string;
  value: string;
}

const locatorLabels: readonly LocatorLabel[] = citeTypes.map((label) => ({
  label,
  value: label.toLowerCase(),
}));

export type CiteOptionsSource = 'details' | 'options';

const TYPING_PAUSE = 5000;

/** Free text is tracked once for each burst of typing. */
function getTrackCallbacks(track: (eventName: DialogEvent) => void, source: CiteOptionsSource) {
  const place = source === 'details' ? 'citation-dialog' : 'keyboard-shortcut';
  const trackField = (field: TrackedOption) => () => track(`change-citation-details:${place}:${field}`);
  return {
    locator: firstOfBurst(trackField('number'), TYPING_PAUSE),
    prefix: firstOfBurst(trackField('prefix'), TYPING_PAUSE),
    suffix: firstOfBurst(trackField('postfix'), TYPING_PAUSE),
    locatorLabel: trackField('locator'),
    noAuthor: trackField('suppress-author'),
  };
}

interface CiteOptionFieldsProps {
  citeOptions: CiteOptions;
  /** Gets all options, the changed ones among them. */
  onChange: (options: CiteOptions) => void;
  onTrack: (eventName: DialogEvent) => void;
  source: CiteOptionsSource;
}

/** The properties of the controls that edit how a reference is cited, wherever they stand. */
export function useCiteOptionFields({ citeOptions, onChange, onTrack, source }: CiteOptionFieldsProps) {
  const [track] = useState(() => getTrackCallbacks(onTrack, source));
  const numberRef = useRef<HTMLInputElement>(null);
  /** What is typed next takes the place of the number that is there. */
  function replaceNumber() {
    numberRef.current?.focus();
    numberRef.current?.select();
  }
  const textField = (name: 'locator' | 'prefix' | 'suffix', placeholder: string) => ({
    inputSize: 'small' as const,
    placeholder,
    value: citeOptions[name] ?? '',
    onChange({ target }: ChangeEvent<HTMLInputElement>) {
      onChange({ ...citeOptions, [name]: target.value });
      track[name]();
    },
  });
  return {
    numberRef,
    replaceNumber,
    locatorLabel: {
      'aria-label': 'Kind of number',
      inputSize: 'small' as const,
      disablePortal: true,
      isClearable: false,
      isSearchable: false,
      options: locatorLabels,
      value: locatorLabels.find(({ value }) => value === citeOptions.locator_label) ?? null,
      onChange(chosen: LocatorLabel | null) {
        if (!chosen) return;
        onChange({ ...citeOptions, locator_label: chosen.value });
        track.locatorLabel();
        replaceNumber();
      },
    },
    locator: { ...textField('locator', 'Number'), innerRef: numberRef },
    prefix: textField('prefix', 'Prefix'),
    suffix: textField('suffix', 'Postfix'),
    noAuthor: {
      checkboxSize: 'small' as const,
      children: 'Suppress Author',
      checked: citeOptions.no_author ?? false,
      onChange({ target }: ChangeEvent<HTMLInputElement>) {
        onChange({ ...citeOptions, no_author: target.checked });
        track.noAuthor();
      },
    },
  };
}
