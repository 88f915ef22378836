import { citeOptionNames } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { TRACK_EVENT_LIST, type TrackEventKey } from './trackEvents';

test('the name and properties of an event follow from its key, unless the table lists them', () => {
  const ofCiteOptions = 2 * citeOptionNames.length;
  expect([
    TRACK_EVENT_LIST.size - ofCiteOptions,
    new Set([...TRACK_EVENT_LIST.values()].map(({ name }) => name)).size,
  ]).toEqual([126, 38]);
  const expected: [TrackEventKey, object][] = [
    ['start-app', { name: 'Start app' }],
    ['sign-in', { name: 'Sign in', origin: 'welcome-screen' }],
    ['open-csl-dialog:vba-menu', { name: 'Open CSL dialog', origin: 'vba-menu' }],
    [
      'update:settings-dialog:check-updates',
      { name: 'Update', origin: 'settings-dialog', type: 'check-updates' },
    ],
    [
      'click-ui:notification-bar:restart-word',
      { name: 'Click UI', origin: 'notification-bar', type: 'restart word' },
    ],
    [
      'change-citation-details:keyboard-shortcut:suppress-author',
      { name: 'Change citation details', origin: 'keyboard-shortcut', type: 'suppress-author' },
    ],
    ['search:online-pubmed', { name: 'Search', source: 'online-pubmed' }],
  ];
  for (const [key, entry] of expected) expect(TRACK_EVENT_LIST.get(key)).toEqual(entry);
});
