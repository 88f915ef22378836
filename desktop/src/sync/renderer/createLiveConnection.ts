import type { AppAction } from '../../entry/common/actions';
import { apiUrl } from '../../environment/common/environment';
import { addNotificationAction, removeNotificationsByTypeAction } from '../../notifications/common/actions';
import { callSyncAction } from '../common/actions';

/** How long a lost connection rests before it is tried again. Each further pause is twice as long, up to the longest. */
const FIRST_PAUSE = 5000;
const LONGEST_PAUSE = 5 * 60_000;

/** What the service closes with when it does not take the account key. */
const KEY_REFUSED = 4403;

/**
 * The line on which the service says that the library has changed elsewhere. It exists while somebody is signed in:
 *
 *   no key ──key──▶ connecting ──────▶ connected ──key refused──▶ refused, until the next key
 *                     │    ▲              │
 *                     └─▶ waiting ◀─lost──┘
 *
 * The user and the network's return cut a pause short.
 */
export function createLiveConnection(dispatch: (action: AppAction) => void) {
  let apiKey: string | undefined;
  let socket: WebSocket | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let pause = FIRST_PAUSE;
  let isRefused = false;
  /** Changes may have been missed since the last connection. */
  let wasCutOff = false;
  /** Who has read of an outage need not read it with each try. */
  let isOutageTold = false;

  function connect() {
    clearTimeout(timer);
    if (apiKey === undefined || socket || isRefused) return;
    const connection = new WebSocket(apiUrl.replace(/^http/, 'ws'));
    let openedAt: number | undefined;
    socket = connection;
    connection.onopen = () => {
      openedAt = Date.now();
      // Never in the address, which others may log.
      connection.send(JSON.stringify({ api_key: apiKey }));
      dispatch(removeNotificationsByTypeAction(['SYNC_COULD_NOT_CONNECT']));
      if (wasCutOff) dispatch(callSyncAction());
      wasCutOff = false;
      isOutageTold = false;
    };
    connection.onmessage = () => dispatch(callSyncAction());
    connection.onclose = ({ code }) => {
      if (socket !== connection) return;
      socket = undefined;
      isRefused = code === KEY_REFUSED;
      if (isRefused) return;
      wasCutOff = true;
      // Offline is no failure: the network's return connects again.
      if (!navigator.onLine) return;
      if (openedAt === undefined && !isOutageTold) {
        isOutageTold = true;
        dispatch(addNotificationAction({ type: 'SYNC_COULD_NOT_CONNECT' }));
      }
      // A service that takes every connection and drops it at once needs its rest too.
      if (openedAt !== undefined && Date.now() - openedAt > LONGEST_PAUSE) pause = FIRST_PAUSE;
      timer = setTimeout(connect, pause);
      pause = Math.min(2 * pause, LONGEST_PAUSE);
    };
  }

  function disconnect() {
    const connection = socket;
    apiKey = undefined;
    socket = undefined;
    isRefused = false;
    clearTimeout(timer);
    connection?.close();
  }

  /** Changes may have been missed meanwhile, so a sync goes with it. */
  function reconnectLiveConnection() {
    if (apiKey === undefined || !navigator.onLine) return;
    pause = FIRST_PAUSE;
    wasCutOff = false;
    isOutageTold = false;
    dispatch(callSyncAction());
    connect();
  }

  function startLiveConnection() {
    doVuvudud.socket.handleCreate((key) => {
      disconnect();
      apiKey = key;
      reconnectLiveConnection();
    });
    doVuvudud.socket.handleDestroy(() => {
      disconnect();
      // Nobody is there any more whom it concerns.
      dispatch(removeNotificationsByTypeAction(['SYNC_COULD_NOT_CONNECT']));
    });
  }

  return { startLiveConnection, reconnectLiveConnection };
}
