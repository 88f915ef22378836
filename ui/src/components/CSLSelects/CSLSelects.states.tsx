import { getStyleSearchString, type SearchStyleEntry } from '@reflorium/shared';
import { useState } from 'react';
import { Sample } from '../../../gallery/Sample';
import { CitationStyleSelect } from './CitationStyleSelect';
import { LocaleSelect } from './LocaleSelect';

const styles = Array.from({ length: 500 }, (_, index): SearchStyleEntry => {
  const title = index === 3 ? 'My own style' : `Journal of Citation ${index}`;
  return {
    _id: `rf-journal-${index}`,
    filename: `journal-${index}.csl`,
    isUserStyle: index === 3,
    searchString: getStyleSearchString(title),
    title,
  };
});

const locales = [
  { _id: 'de-AT', names: ['Deutsch (Österreich)', 'German (Austria)'] },
  { _id: 'de-DE', names: ['Deutsch (Deutschland)', 'German (Germany)'] },
  { _id: 'en-GB', names: ['English (UK)', 'English (UK)'] },
];

const texts = {
  customStyle: 'Custom style',
  defaultLocale: 'Default',
  loading: 'Loading...',
  loadingError: 'Could not load',
  noResults: 'Nothing found',
};

const later =
  <T,>(value: T) =>
  () =>
    new Promise<T>((resolve) => {
      setTimeout(resolve, 100, value);
    });
const never = () => new Promise<never>(() => {});
let arrive = () => {};
const onRequest = () =>
  new Promise<typeof styles>((resolve) => {
    arrive = () => resolve(styles);
  });
const fail = () => Promise.reject(new Error('No connection'));

export default function CSLSelectsStates() {
  const [styleId, setStyleId] = useState('rf-journal-300');
  const [localeId, setLocaleId] = useState('default');
  const [choices, setChoices] = useState(0);
  const style = {
    translations: texts,
    selectedStyleId: styleId,
    onChange: ({ _id }: SearchStyleEntry) => {
      setStyleId(_id);
      setChoices(choices + 1);
    },
  };
  const locale = {
    translations: texts,
    selectedLocaleId: localeId,
    onChange: ({ _id }: { _id: string }) => setLocaleId(_id),
  };
  const frame = { width: 260 };
  return (
    <>
      <Sample label="loaded">
        <div style={frame} id="styles">
          <CitationStyleSelect {...style} loadSearchStyleList={later(styles)} />
        </div>
        <div style={frame} id="locales">
          <LocaleSelect {...locale} loadLocaleList={later(locales)} />
        </div>
        <span id="choice">
          {styleId}, {localeId}, {choices} choices
        </span>
      </Sample>
      <Sample label="a style that the list lacks">
        <div style={frame} id="missing">
          <CitationStyleSelect
            {...style}
            selectedStyleId="rf-custom"
            initialStyleFile="custom-thesis.csl"
            initialStyleLabel="Thesis of my faculty"
            loadSearchStyleList={later(styles)}
          />
        </div>
      </Sample>
      <Sample label="a list that comes on request">
        <div style={frame} id="late">
          <CitationStyleSelect {...style} loadSearchStyleList={onRequest} />
        </div>
        <button type="button" onClick={() => arrive()}>
          Let it come
        </button>
      </Sample>
      <Sample label="loading, failed">
        <div style={frame}>
          <CitationStyleSelect {...style} inputSize="small" loadSearchStyleList={never} />
        </div>
        <div style={frame} id="failed">
          <CitationStyleSelect {...style} inputSize="small" loadSearchStyleList={fail} />
        </div>
        <div style={frame}>
          <LocaleSelect {...locale} inputSize="small" loadLocaleList={later([])} />
        </div>
      </Sample>
    </>
  );
}
