import { describe, expect, it } from 'vitest';
import { createPhraseLookup } from './phrase';
import { createPhraseTable } from './phraseTable';

const mac = createPhraseLookup(createPhraseTable('mac'));
const win = createPhraseLookup(createPhraseTable('win'));

describe('phrase', () => {
  it('chooses the form for the count and fills every placeholder that has a value', () => {
    const imported = 'settings.sources.localAlternativeHint';
    expect(win(imported, { smart_count: 1, date: '3/5/26' })).toBe('1 reference imported on 3/5/26.');
    expect(win(imported, { smart_count: 0, date: '3/5/26' })).toBe('0 references imported on 3/5/26.');
    expect(win('notifications.docSettings.referencesMoved', 2)).toBe('2 references moved.');
    expect(win('updater.downloading')).toContain('%{percent}');
  });

  it('keeps values that look like placeholders or patterns as they are', () => {
    expect(
      win('notifications.docSettings.referencesExported', {
        smart_count: 1,
        filename: '%{smart_count}$&.ris',
      }),
    ).toBe('1 reference exported to %{smart_count}$&.ris.');
  });

  it('returns the default for a key without a text, or else the key itself', () => {
    expect(win('modal.titles.unexpected_error', { _: win('modal.header.error') })).toBe('Error');
    expect(win('modal.titles.macSwift5Error', { _: 'Error' })).toBe(
      'macOS Mojave 10.14.6 or later is required',
    );
    expect(win('modal.message.%{name}', { name: 'x' })).toBe('modal.message.%{name}');
  });

  it('uses the terms of each operating system', () => {
    expect([mac('menu.tray.preferences'), mac('settings.general.title'), mac('menu.tray.signIn')]).toEqual([
      'Preferences...',
      'Preferences',
      'Sign in...',
    ]);
    expect([win('menu.tray.preferences'), win('settings.general.title'), win('menu.tray.signIn')]).toEqual([
      'Settings',
      'Settings',
      'Sign in',
    ]);
  });
});
