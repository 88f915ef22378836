import type { Pub } from '@reflorium/shared';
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
  expect(getPubTypes()).toHaveLength(36);
  expect(getPubType('RF_MISC')).toMatchObject({ defaultSortOrder: 17, name: 'Miscellaneous' });
  expect(getPubType('constructor')).toBeNull();
  expect(() => (getPubType('RF_BOOK')!.excluded_fields as string[]).push('title')).toThrow();
});

it('offers copies to the type chooser, under two headers', () => {
  const offered = getEditWindowPubTypes();
  expect(offered).toHaveLength(38);
  expect(offered.flatMap((entry, place) => ('isHeader' in entry ? place : []))).toEqual([0, 9]);
  (offered[1] as { name: string }).name = 'Changed';
  expect(getPubType('RF_ARTICLE')!.name).toBe('Journal Article');
});

it('closes every tag of the date hint', () => {
  expect(getDateHelp().split('<i>')).toHaveLength(getDateHelp().split('</i>').length);
});
