import { expect, test } from 'vitest';
import { type SegmentNode, toSegmentTree } from './segmentTree';

const write = (nodes: readonly SegmentNode[]): string =>
  nodes.map((node) => (typeof node === 'string' ? node : `[${node.tag} ${write(node.children)}]`)).join('');

test.each([
  [['R&D < 5'], 'R&D < 5'],
  [[''], ''],
  [
    [
      'In ',
      '<i>Homo ',
      '<highlight>sapiens',
      '</highlight> and ',
      '<highlight>Pan',
      '</highlight>',
      '</i> cells',
    ],
    'In [i Homo [highlight sapiens] and [highlight Pan]] cells',
  ],
  [['<i>a ', '<highlight>b', '</i> c', '</highlight> d'], '[i a [highlight b]][highlight  c] d'],
  [['CO', '<sub>2', '</sub>', '</sup> x'], 'CO[sub 2] x'],
  [['Ada, ', '<span className="authors-abbreviation">...', '</span>, Zoe'], 'Ada, [cut ...], Zoe'],
])('%j', (segments, tree) => {
  expect(write(toSegmentTree(segments))).toBe(tree);
});
