import { expect, test } from 'vitest';
import { getApiKeyOrThrow, getUserDataOrThrow } from '../../session/common/selectors';
import { isInsertingOrEditing, isSearchBoxEnabled } from '../../window/common/selectors';
import { type AppAction, actions } from './actions';
import { createRootReducer, type RootState } from './rootReducer';

const rootReducer = createRootReducer('mac');
const reduce = (...list: AppAction[]) =>
  list.reduce<RootState | undefined>(rootReducer, undefined) ??
  rootReducer(undefined, actions.startUpAction());
const initial = reduce(actions.startUpAction());

const syncOffline = (id: string) => ({ type: 'SYNC_OFFLINE', id }) as const;
const notify = (id: string, replaceOld: boolean): AppAction => ({
  type: 'ADD_NOTIFICATION',
  payload: { notification: syncOffline(id), replaceOld, autoHideTimeout: undefined },
});
const offline: AppAction = actions.addNotificationAction({ type: 'NETWORK_OFFLINE' });
const session = { mode: 'anonymous', nameFromOS: 'ada', userId: '1' } as const;

test.each<[string, AppAction[], (state: RootState) => unknown, unknown]>([
  [
    'a new notification replaces all of its type, and the others keep their order',
    [notify('1', true), notify('2', false), offline, notify('3', true)],
    (state) => state.notifications.map(({ type, id }) => (type === 'SYNC_OFFLINE' ? id : type)),
    ['NETWORK_OFFLINE', '3'],
  ],
  [
    'a cleared cluster takes the whole search with it',
    [
      actions.setCitationsAction([{ _id: '1' }]),
      actions.setSearchParamsAction('cats', 2),
      actions.setLibraryCollectionsAction([{ _id: 'f', cName: 'F', collectionType: 'folder' }]),
      actions.clearClusterAction(),
    ],
    ({ cluster, search }) => ({ cluster, search }),
    { cluster: [], search: initial.search },
  ],
  [
    'an edited reference keeps how it is cited',
    [
      actions.setCitationsAction([{ _id: '1', _cite_options: { prefix: 'see' } }, { _id: '2' }]),
      actions.replacePubSuccessAction({ _id: '1', title: 'New', _cite_options: { prefix: 'not' } }),
    ],
    (state) => state.cluster,
    [{ _id: '1', title: 'New', _cite_options: { prefix: 'see' } }, { _id: '2' }],
  ],
  [
    'another channel drops the results only',
    [
      actions.setSearchResultsAction([{ _id: '1' }], [{ _id: '2' }], { code: 'done', msg: '' }, true),
      actions.setActiveChannelAction(1),
    ],
    ({ search: { docResults, results, hasMore, status } }) => [docResults, results, hasMore, status.code],
    [[], [], true, 'done'],
  ],
  [
    'a new sync starts at zero, and its end keeps the last progress',
    [
      actions.syncStartAction(true),
      actions.syncProgressAction(70, 9),
      actions.syncStartAction(false),
      actions.syncProgressAction(30, 4),
      actions.syncFinishedAction(),
    ],
    (state) => state.sync,
    { progress: 30, totalItems: 4, syncInProgress: false, userTriggered: false },
  ],
  [
    'a sign-in ends with its own action only',
    [actions.loginStartAction(), actions.loginSuccessAction(session)],
    (state) => state.auth,
    { isLoggingIn: true, session },
  ],
  [
    'an empty report of the connection is a report',
    [actions.updateConnectionStatusAction({})],
    (state) => state.ui.connectionStatus,
    { initial: false, wordRunning: false, documentOpen: false },
  ],
  [
    'a closed modal leaves its window as it is',
    [
      actions.updateWindowViewStateAction({ visible: true }, 'MODAL'),
      actions.showModalAction({ type: 'ADD_PUB' }),
      actions.closeWindowAction('MODAL'),
    ],
    (state) => state.window.MODAL,
    { viewState: { focus: false, loading: false, visible: true, waitForRender: false } },
  ],
  [
    'a status without progress keeps the last one',
    [
      actions.updaterStatusUpdatedAction({
        status: 'update-download-progress',
        progress: { total: 9, transferred: 1, delta: 1, percent: 11, bytesPerSecond: 1 },
      }),
      actions.updaterStatusUpdatedAction({ status: 'update-downloaded', updateDownloaded: true }),
    ],
    ({ autoUpdater }) => [autoUpdater.status, autoUpdater.progress?.percent],
    ['update-downloaded', 11],
  ],
  [
    'document settings are not merged',
    [
      actions.setDocSettingsAction({ ...initial.docSettings, docId: '1', filePath: '/a.docx' }),
      actions.setDocSettingsAction({ ...initial.docSettings, docId: '2' }),
    ],
    (state) => state.docSettings,
    { ...initial.docSettings, docId: '2' },
  ],
  [
    'a reload of the pages begins anew',
    [
      actions.loginSuccessAction(session),
      actions.localSettingsUpdated({ themeName: 'desktop-dark' }),
      actions.setSearchStatusAction('search-lookup', ''),
      actions.devReloadWindowsFinishedAction(),
    ],
    (state) => state,
    initial,
  ],
])('%s', (_name, list, select, expected) => {
  expect(select(reduce(...list))).toEqual(expected);
});

test('an action that no slice handles returns the same state object', () => {
  for (const action of [
    actions.updateLocalSettingsAction({ themeName: 'desktop-dark' }),
    actions.searchLookupAction('cats', ['author']),
    actions.changeViewAction('search-box', true),
    actions.closeWindowAction('MAIN'),
    { type: 'constructor' } as unknown as AppAction,
  ]) {
    expect(rootReducer(initial, action)).toBe(initial);
  }
});

test('a citation counts as being inserted in the search box and in the settings opened from there', () => {
  const open = [
    actions.setDocSettingsAction({ ...initial.docSettings, docId: '1' }),
    actions.updateConnectionStatusAction({ wordRunning: true, documentOpen: true }),
    actions.updateWindowViewStateAction({ visible: true }, 'MAIN'),
    actions.changeViewCommitAction('search-box'),
  ];
  const settings = [...open, actions.changeViewCommitAction('general-settings')];
  const inserting = actions.updateUiAction({ viewStatus: 'insert-citation' });
  const closed = actions.setDocSettingsAction(initial.docSettings);
  expect(isInsertingOrEditing(reduce(...open))).toBe(true);
  expect(isInsertingOrEditing(reduce(...settings))).toBe(false);
  expect(isInsertingOrEditing(reduce(...settings, inserting))).toBe(true);
  expect(isSearchBoxEnabled(reduce(...open, closed))).toBe(false);
});

test('only signed-in users have an account key', () => {
  const anonymous = reduce(actions.loginSuccessAction(session));
  expect(() => getApiKeyOrThrow(initial)).toThrow('Getting session when user not signed in');
  expect(() => getApiKeyOrThrow(anonymous)).toThrow(
    'Getting "signed-in" session when user signed as "anonymous"',
  );
  expect(getUserDataOrThrow(anonymous)).toEqual({ userId: '1', userName: 'ada' });
});
