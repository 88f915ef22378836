import { Model } from '@reflorium/local-library';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { logger } from '../../logger/common/logger';
import { getDefaultSettings } from '../common/getDefaultSettings';
import { openLocalSettings } from './openLocalSettings';

let libraryModel: Model;
let lines: string[];

beforeEach(() => {
  libraryModel = new Model(':memory:');
  lines = [];
  const write = (...values: unknown[]) => void lines.push(values.join(' '));
  logger.log = { error: write, warn: write, info: write, verbose: write };
});
afterEach(() => libraryModel.closeDatabase());

it.each([
  ['mac', 'Alt+Meta+P'],
  ['win', 'Control+Shift+P'],
] as const)('a new installation on %s has the defaults', (platform, accelerator) => {
  vi.useFakeTimers({ now: 1234 });
  const settings = openLocalSettings(libraryModel, platform);
  vi.useRealTimers();
  expect(settings.getSettings()).toEqual({ ...getDefaultSettings(platform), _db_check: 1234 });
  expect(settings.getSettings().globalShortcut.accelerator).toBe(accelerator);
  expect(lines).toContain('[REALM] Read/write check OK');
});

it('stores settings, and writes no account key into the log', () => {
  libraryModel.setLocalSettings({
    encryptedApiKey: 'c2VjcmV0',
    api_key: 'secret',
    plack_session: 'a;secret',
  });
  const settings = openLocalSettings(libraryModel, 'win');
  settings.setSettings({ themeName: 'desktop-dark' });
  expect(settings.getSettings()).toMatchObject({ themeName: 'desktop-dark', encryptedApiKey: 'c2VjcmV0' });
  expect(lines.at(-1)).toContain('"encryptedApiKey":"HIDDEN"');
  expect(lines.join()).not.toMatch(/secret|c2VjcmV0/);
});

it('continues if the settings can’t be written', () => {
  vi.spyOn(libraryModel, 'setLocalSettings').mockImplementation(() => {
    throw new Error('the disk is full');
  });
  openLocalSettings(libraryModel, 'win');
  expect(lines.at(-1)).toContain('[REALM] Read/write check failed');
});
