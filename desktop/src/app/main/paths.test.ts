import { expect, it } from 'vitest';
import { resourceFolder, unpackedFolder } from './paths';

it('finds plain files beside the archive of an installed program', () => {
  const archive = '/Applications/App.app/Contents/Resources/app.asar';
  expect(resourceFolder(archive, true)).toBe('/Applications/App.app/Contents/Resources/app');
  expect(resourceFolder(archive, false)).toBe(archive);
  expect(unpackedFolder(archive)).toBe(`${archive}.unpacked`);
  expect([resourceFolder('/home/dist', true), unpackedFolder('/home/dist')]).toEqual([
    '/home/dist',
    '/home/dist',
  ]);
});
