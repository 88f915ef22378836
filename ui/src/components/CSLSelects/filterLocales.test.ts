import { expect, test } from 'vitest';
import { filterLocales } from './filterLocales';

const locales = [
  { _id: 'default', names: ['Default'] },
  { _id: 'af-ZA', names: ['Afrikaans', 'Afrikaans'] },
  { _id: 'de-DE', names: ['Deutsch (Deutschland)', 'German (Germany)'] },
  { _id: 'de-AT', names: ['Deutsch (Österreich)', 'German (Austria)'] },
  { _id: 'fr-FR', names: ['Français (France)', 'French (France)'] },
];

test.each([
  ['deutsch', ['de-DE', 'de-AT']],
  ['fr', ['fr-FR', 'af-ZA']],
  ['francais', ['fr-FR']],
  ['de', ['de-DE', 'de-AT', 'default']],
  ['osterreich', ['de-AT']],
  ['DE-at', ['de-AT']],
  ['', ['default', 'af-ZA', 'de-DE', 'de-AT', 'fr-FR']],
])('"%s" is looked for at the beginning of names first', (query, ids) => {
  expect(filterLocales(locales, query).map(({ _id }) => _id)).toEqual(ids);
});
