import { type Pub, pubTypeIds } from '@reflorium/shared';
import { expect, it } from 'vitest';
import { getDateHelp, getEditWindowPubTypes, getFullLabel, getLabel, getPubType, getPubTypes } from '.';

it.each<[Pub, string, string]>([
  [{ pubtype: 'RF_ARTICLE' }, 'Journal Article', 'Journal Article'],
  [
    { pubtype: 'RF_ARTICLE', kind: 'Research Article' },
    'Journal Article',
    'Journal Article / Research Article',
  ],
  [{ pubtype: 'RF_ARTICLE', kind: 'Review' }, 'Review', 'Journal Article / Review'],
  [{ pubtype: 'RF_THESIS', kind: 'Masters Thesis' }, 'Masters Thesis', 'Thesis / Masters Thesis'],
  [{ pubtype: 'RF_BOOK', kind: 'Textbook' }, 'Book', 'Book / Textbook'],
  [{ pubtype: 'RF_UNPUBLISHED' }, 'Unpublished', 'Unpublished'],
  [{ pubtype: 'BOOK' as 'RF_BOOK' }, 'BAD PUBTYPE: BOOK', 'BAD PUBTYPE: BOOK'],
])('labels %o', (pub, label, fullLabel) => {
  expect(getLabel(pub)).toBe(label);
  expect(getFullLabel(pub)).toBe(fullLabel);
});

it('lists the types in one frozen table', () => {
  expect(getPubTypes().map(({ id }) => id)).toEqual(pubTypeIds);
  expect(getPubTypes().map(({ defaultSortOrder }) => defaultSortOrder)).toEqual([...pubTypeIds.keys()]);
  expect(getPubType('RF_MISC')!.name).toBe('Miscellaneous');
  expect(getPubType('constructor')).toBeNull();
  expect(() => (getPubType('RF_BOOK')!.excluded_fields as string[]).push('title')).toThrow();
});

it('offers copies to the type chooser, under two headers', () => {
  const offered = getEditWindowPubTypes();
  const ids = offered.map((entry) => ('isHeader' in entry ? 'header' : entry.id));
  expect([ids[0], ids[ids.lastIndexOf('header') - 1]]).toEqual(['header', 'RF_MISC']);
  const shown = getPubTypes().flatMap(({ id, hideFromEditWindow }) => (hideFromEditWindow ? [] : id));
  expect(ids.toSorted()).toEqual(['header', 'header', ...shown].toSorted());
  (offered[1] as { name: string }).name = 'Changed';
  expect(getPubType('RF_ARTICLE')!.name).toBe('Journal Article');
});

it('closes every tag of the date hint', () => {
  expect(getDateHelp().split('<i>')).toHaveLength(getDateHelp().split('</i>').length);
});
