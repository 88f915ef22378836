// @vitest-environment jsdom
import { pubTypeIds } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { getXML } from '.';

test('the listing of types is well-formed XML', () => {
  const listing = new DOMParser().parseFromString(getXML(), 'text/xml');
  const types = [...listing.querySelectorAll('pubtypes > pubtype')];
  expect(types.map((type) => type.id)).toEqual(pubTypeIds);
  const title = types[0]!.querySelector('fields > field[name="title"]')!;
  expect(title.getAttribute('mandatory')).toBe('true');
});
