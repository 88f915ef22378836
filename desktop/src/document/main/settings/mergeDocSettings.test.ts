import { ZOTERO_STYLE_PREFIX } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { defaultCitationStyle } from '../../../localSettings/common/getDefaultSettings';
import { mergeDocSettings } from './mergeDocSettings';

test('settings from Word take the place of the present ones', async () => {
  const current = { ...defaultCitationStyle, docId: 'doc-1', includeDoi: true };
  const findStyle = async (id: string) => (id === 'ieee' ? { _id: 'rf-ieee' } : null);
  expect(await mergeDocSettings(current, {}, findStyle)).toEqual(current);
  const sent = { clusterType: 'footnote', includeDoi: 'false', styleId: 'ieee', styleLabel: 'IEEE' };
  expect(await mergeDocSettings(current, sent, findStyle)).toEqual({
    ...current,
    clusterType: 'footnote',
    includeDoi: false,
    styleId: 'rf-ieee',
    styleLabel: 'IEEE',
  });
  const ids = [`${ZOTERO_STYLE_PREFIX}apa`, 'rf-apa7', 'unknown'];
  const merged = ids.map((styleId) => mergeDocSettings(current, { styleId }, findStyle));
  expect((await Promise.all(merged)).map(({ styleId }) => styleId)).toEqual([
    'rf-apa7',
    'rf-apa7',
    'unknown',
  ]);
});
