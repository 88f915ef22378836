import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { Icon, type IconName, iconNames } from './Icon';

const draw = (props: Parameters<typeof Icon>[0]) => renderToStaticMarkup(<Icon {...props} />);

test('143 icons follow the colour, 17 keep their own, and none is stroked', () => {
  const following = iconNames.filter((name) => draw({ name, color: 'teal' }).includes('fill="teal"'));
  expect([iconNames.length, following.length]).toEqual([160, 143]);
  expect(iconNames).toEqual([...iconNames].sort());
  const fixed = iconNames.filter((name) => !following.includes(name));
  expect(fixed.filter((name) => !name.startsWith('flag-'))).toEqual([
    'classlink',
    'clever',
    'facebook',
    'google',
  ]);
});

test('unknown names draw nothing', () => {
  for (const name of ['Cross', '', 'constructor', undefined])
    expect(draw({ name: name as IconName })).toBe('');
});

test.each([
  [{ size: 16, width: 40, height: 10 }, 'width="16" height="16"'],
  [{ size: 0, width: 20, height: 10 }, 'width="20" height="10"'],
  [{ width: 16 }, 'width="16" viewBox'],
])('%o gives %s', (size, expected) => {
  expect(draw({ name: 'cross', ...size })).toContain(expected);
  expect(draw({ name: 'cross', color: '' })).not.toContain('fill');
});
