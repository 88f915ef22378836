import { describe, expect, it } from 'vitest';
import { canonicalText, objectHash } from './objectHash';

describe('canonical text', () => {
  it.each([
    [{ b: 2, a: 'x', c: [true, 'y'] }, '{a:<:s>:x,b:<:n>:2,c:[<:b>:true,<:s>:y]}'],
    [['ä', 'z', 'Z', 10, 9, null], '[<:n>:10,<:n>:9,<:null>,<:s>:Z,<:s>:z,<:s>:ä]'],
    [[5, -3, 0, 0.1, 1e21, 1e-7], '[<:n>:-3,<:n>:0,<:n>:0.1,<:n>:1e+21,<:n>:1e-7,<:n>:5]'],
    [{}, '{}'],
  ])('of %j', (value, text) => {
    expect(canonicalText(value)).toBe(text);
  });

  it('is hashed as UTF-8, in padded Base64', () => {
    expect(objectHash({ text: 'Hi', _id: 'abc', pub_id: true, attachment_id: false })).toBe(
      'a50PefBv/AtFXmFWaMk4VA==',
    );
    expect(objectHash(['y', true])).toBe(objectHash([true, 'y']));
  });
});
