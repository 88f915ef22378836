import { expect, test } from 'vitest';
import { decodeEntities } from './entities';
import { foldingTable, replaceDiacritics } from './folding';
import { htmlElements } from './htmlElements';
import { languages, localeNames, normalizeLanguage } from './languages';
import { latexMath } from './latexMath';
import { stopWords } from './stopWords';
import { escapeUnknownTags } from './tags';

test('the tables are whole', () => {
  const tables = { foldingTable, htmlElements, languages, localeNames, latexMath, stopWords };
  expect(Object.entries(tables).map(([name, table]) => `${name} ${table().size}`)).toEqual([
    'foldingTable 870',
    'htmlElements 122',
    'languages 183',
    'localeNames 60',
    'latexMath 86',
    'stopWords 132',
  ]);
  // The language names that the runtime itself knows, but for a few that it calls otherwise.
  const english = new Intl.DisplayNames('en', { type: 'language' });
  const known = [...languages().keys()].filter((code) => normalizeLanguage(english.of(code)) === code);
  expect(known.length).toBeGreaterThan(150);
});

test('letters fold by the table, and by the entries that go before it', () => {
  expect(replaceDiacritics('Ærøskøbing, Ⓐſ Œ þ')).toBe('AEroskobing, Al Œ þ');
  expect(replaceDiacritics('Ærøskøbing b', new Map(Object.entries({ ø: 'oe', b: 'p', Æ: '' })))).toBe(
    'AEroeskoeping p',
  );
});

test('what only looks like markup is no element, and no reference without its semicolon', () => {
  expect(escapeUnknownTags('I <3 <B>it</B> if a<b and <bxyz>, List<T> <b')).toBe(
    'I &lt;3 <B>it</B> if a&lt;b and &lt;bxyz>, List&lt;T> &lt;b',
  );
  expect(decodeEntities('?a=1&copy=2 &copy; &#233; &#xe9;')).toBe('?a=1&copy=2 © é é');
});
