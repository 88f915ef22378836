import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import {
  SELECT_OPTION_DESCRIPTION_CLASS,
  SELECT_OPTION_TITLE_CLASS,
  Select,
  type SelectOptionProps,
} from './Select';

interface Choice {
  value: string;
  label: string;
  hint?: string;
  isDisabled?: boolean;
}

const labels: Choice[] = [
  'Page',
  'Chapter',
  'Figure',
  'Folio',
  'Line',
  'Note',
  'Paragraph',
  'Part',
  'Section',
]
  .concat(['Sub verbo', 'Verse', 'Volume', 'Book', 'Column', 'Issue', 'Opus'])
  .map((label) => ({ value: label.toLowerCase(), label }));
const groups = [
  { label: 'Common', options: labels.slice(0, 4) },
  { label: 'Others', options: labels.slice(4, 8) },
];
const sharing: Choice[] = [
  { value: 'library', label: 'In my library', hint: 'Only you can make changes.' },
  { value: 'shared', label: 'In a shared folder', hint: 'Everyone in the folder can make changes.' },
  { value: 'foreign', label: 'In the library of a colleague', hint: 'Sign in first.', isDisabled: true },
];

const Described = ({ data }: SelectOptionProps<Choice>) => (
  <>
    <div className={SELECT_OPTION_TITLE_CLASS}>{data.label}</div>
    <div className={SELECT_OPTION_DESCRIPTION_CLASS}>{data.hint}</div>
  </>
);

const find = (text: string) =>
  new Promise<Choice[]>((resolve) => {
    const found = labels.filter(({ value }) => value.includes(text.toLowerCase()));
    setTimeout(resolve, 300, found);
  });

export default function SelectStates() {
  const [chosen, setChosen] = useState<Choice | null>(labels[12] ?? null);
  const [ends, setEnds] = useState(0);
  const common = { options: labels, value: chosen, onChange: setChosen };
  const box = { width: 200 };
  return (
    <>
      {(['outline', 'filled'] as const).flatMap((variant) =>
        (['large', 'small'] as const).map((inputSize) => {
          const look = { variant, inputSize };
          return (
            <Sample key={variant + inputSize} label={`${variant}, ${inputSize}`}>
              <div style={box}>
                <Select {...common} {...look} isSearchable={false} />
              </div>
              <div style={box}>
                <Select {...common} {...look} isSearchable isClearable />
              </div>
              <div style={box}>
                <Select {...common} {...look} isSearchable={false} leftLabel="Locator" />
              </div>
              <div style={box}>
                <Select {...look} options={labels} placeholder="Choose a label" />
              </div>
              <div style={box}>
                <Select {...common} {...look} disabled />
              </div>
            </Sample>
          );
        }),
      )}
      <Sample label="descriptions, groups">
        <div style={{ width: 300 }} id="described">
          <Select
            options={sharing}
            defaultValue={sharing[0]}
            isSearchable={false}
            OptionComponent={Described}
          />
        </div>
        <div style={box}>
          <Select options={groups} placeholder="In groups" inputSize="small" />
        </div>
        <div style={box}>
          <Select options={[]} isLoading placeholder="Loading" inputSize="small" />
        </div>
      </Sample>
      <Sample label="in place, async, creatable">
        <div style={box} id="in-place">
          <Select {...common} disablePortal isSearchable={false} inputSize="small" />
        </div>
        <div style={box}>
          <Select async loadOptions={find} placeholder="Loads while you type" inputSize="small" />
        </div>
        <div style={box}>
          <Select asyncCreatable loadOptions={find} placeholder="Takes new labels" inputSize="small" />
        </div>
        <div style={box} id="ends">
          <Select {...common} onScrollToBottom={() => setEnds((count) => count + 1)} inputSize="small" />
        </div>
        <span>{ends} times at the end</span>
      </Sample>
    </>
  );
}
