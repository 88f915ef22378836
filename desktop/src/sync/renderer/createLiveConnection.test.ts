import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AppAction } from '../../store/common/actions';
import type { AppDispatch } from '../../store/common/createAppStore';
import { createLiveConnection } from './createLiveConnection';

class FakeSocket {
  static all: FakeSocket[] = [];
  onopen = () => {};
  onmessage = () => {};
  onclose = () => {};
  sent: string[] = [];
  constructor(readonly address: string) {
    FakeSocket.all.push(this);
  }
  send(text: string) {
    this.sent.push(text);
  }
  close() {
    this.onclose();
  }
}

const dispatched: string[] = [];
const dispatch = ((action: AppAction) => void dispatched.push(action.type)) as AppDispatch;
let signIn = (_apiKey: string) => {};
let signOut = () => {};

beforeEach(() => {
  vi.useFakeTimers();
  dispatched.length = 0;
  FakeSocket.all = [];
  vi.stubGlobal('WebSocket', FakeSocket);
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('doVuvudud', {
    socket: {
      handleCreate: (callback: typeof signIn) => {
        signIn = callback;
      },
      handleDestroy: (callback: typeof signOut) => {
        signOut = callback;
      },
    },
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a sync starts with the sign-in, with each message and with the network's return", () => {
  const { startLiveConnection, reconnectLiveConnection } = createLiveConnection(dispatch);
  startLiveConnection();
  reconnectLiveConnection();
  expect(dispatched).toEqual([]);

  signIn('KEY');
  const [socket] = FakeSocket.all;
  expect(socket?.address).toBe('ws://api.test');
  socket?.onopen();
  expect(socket?.sent).toEqual(['{"api_key":"KEY"}']);
  socket?.onmessage();
  reconnectLiveConnection();
  expect(dispatched.filter((type) => type === 'CALL_SYNC')).toHaveLength(3);
  expect(FakeSocket.all).toHaveLength(1);

  signOut();
  vi.runAllTimers();
  reconnectLiveConnection();
  expect(FakeSocket.all).toHaveLength(1);
});

test('only a service that is not there is told to the user', () => {
  const { startLiveConnection } = createLiveConnection(dispatch);
  startLiveConnection();
  signIn('KEY');
  FakeSocket.all[0]?.onopen();
  FakeSocket.all[0]?.close();
  expect(dispatched).not.toContain('ADD_NOTIFICATION');
  vi.runAllTimers();
  expect(FakeSocket.all).toHaveLength(2);
  vi.stubGlobal('navigator', { onLine: false });
  FakeSocket.all[1]?.close();
  expect(dispatched).not.toContain('ADD_NOTIFICATION');
  vi.stubGlobal('navigator', { onLine: true });
  signIn('KEY');
  FakeSocket.all[2]?.close();
  expect(dispatched.at(-1)).toBe('ADD_NOTIFICATION');
  signOut();
  expect(dispatched.at(-1)).toBe('REMOVE_NOTIFICATIONS_BY_TYPE');
});
