import type { StyleList } from '@reflorium/shared';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AuthSession } from '../../auth/common/state';
import { refreshCustomStyles } from './refreshCustomStyles';
import type { StyleStore } from './styleStore';

const signedIn = { mode: 'signed-in', api_key: 'k3y' } as AuthSession;

const list: StyleList = {
  timestamp: 1,
  styles: [['kept', 'new'].map((_id) => ({ _id, title: _id, filename: `custom-1-1-${_id}.csl` }))],
};

function start(session: AuthSession | null, answer: StyleList | null = list) {
  const auth = { session };
  const styleStore = {
    getCustomStyles: vi.fn(async () => answer),
    readStyleIds: async () => ['kept', 'gone'],
    downloadStyles: vi.fn(async () => {}),
    deleteLocalStyle: vi.fn(async () => {}),
    deleteCustomStyles: vi.fn(async () => {}),
    writeStyleList: vi.fn(async () => {}),
  } satisfies Partial<StyleStore>;
  const services = { store: { getState: () => ({ auth }) }, styleStore };
  const end = refreshCustomStyles(services as never);
  return { auth, end, ...styleStore };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('the styles that the user made are those that the service lists', async () => {
  const { end, deleteLocalStyle, downloadStyles, writeStyleList } = start(signedIn);
  await end;
  expect(downloadStyles.mock.calls).toEqual([[['new'], 'k3y']]);
  expect(deleteLocalStyle.mock.calls).toEqual([['gone', true]]);
  expect(writeStyleList.mock.calls).toEqual([[list, true]]);
});

test('without an answer all styles stay', async () => {
  const { end, deleteLocalStyle, writeStyleList } = start(signedIn, null);
  await end;
  expect([deleteLocalStyle, writeStyleList].flatMap(({ mock }) => mock.calls)).toEqual([]);
});

test('who signs out meanwhile leaves no styles behind', async () => {
  const { auth, end, deleteCustomStyles, writeStyleList } = start(signedIn);
  auth.session = null;
  await end;
  expect(deleteCustomStyles).toHaveBeenCalledOnce();
  expect(writeStyleList).not.toHaveBeenCalled();
});

test('who signs in within 90 seconds is still served', async () => {
  const late = start(null);
  await vi.advanceTimersByTimeAsync(60_000);
  late.auth.session = signedIn;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(late.getCustomStyles).toHaveBeenCalledOnce();

  const never = start(null);
  await vi.advanceTimersByTimeAsync(90_000);
  never.auth.session = signedIn;
  await vi.advanceTimersByTimeAsync(90_000);
  const anonymous = start({ mode: 'anonymous', nameFromOS: 'Ada', userId: '1' });
  await Promise.all([never.end, anonymous.end]);
  expect([never, anonymous].flatMap(({ getCustomStyles }) => getCustomStyles.mock.calls)).toEqual([]);
});
