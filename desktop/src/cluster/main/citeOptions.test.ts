import { expect, test } from 'vitest';
import { addTypedOptions } from './citeOptions';

test('words typed into the text and words entered in the dialog are both kept', () => {
  const add = (dialog: object, typed: object) => addTypedOptions([{ ...dialog }], [{}], [{ ...typed }])[0];
  expect(add({ suffix: ', passim' }, { suffix: ', my emphasis' })).toMatchObject({
    suffix: ', my emphasis, passim',
  });
  expect(add({ prefix: 'cf.' }, { prefix: 'for America,' })).toMatchObject({ prefix: 'for America, cf.' });
  expect(add({ suffix: ' my note' }, { suffix: ', my note' })).toMatchObject({ suffix: ' my note' });
  expect(add({ locator: '9' }, { locator: 'p. 7' })).toMatchObject({ locator: '9' });
});
