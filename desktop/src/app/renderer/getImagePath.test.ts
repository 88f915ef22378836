import { afterEach, expect, it, vi } from 'vitest';
import { getImagePath } from './getImagePath';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['mac', '/Applications/My #1 App/images', 'file:///Applications/My%20%231%20App/images/logo.svg'],
  ['win', 'C:\\Users\\Zoë\\images', 'file://C:/Users/Zo%C3%AB/images/logo.svg'],
])('gives an address that a page on %s can load', (platform, imagesPath, address) => {
  vi.stubGlobal('doVuvudud', { app: { platform, imagesPath } });
  expect(getImagePath('logo.svg')).toBe(address);
});
