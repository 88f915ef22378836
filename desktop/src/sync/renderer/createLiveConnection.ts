import { apiUrl } from '../../environment/common/environment';
import { addNotificationAction, removeNotificationsByTypeAction } from '../../notifications/common/actions';
import type { AppDispatch } from '../../store/common/createAppStore';
import { callSyncAction } from '../common/actions';

/** How long a lost connection rests before it is tried again. */
const RETRY_DELAY = 5000;

/**
 * The line on which the service says that the library has changed elsewhere. It exists while somebody is signed in:
 *
 *   no key ──key──▶ connecting ──▶ connected ──lost──▶ waiting ──▶ connecting
 *                       │
 *                       └─failed─▶ notice, until the user or the network's return asks again
 */
export function createLiveConnection(dispatch: AppDispatch) {
  let apiKey: string | undefined;
  let socket: WebSocket | undefined;

  function connect() {
    if (apiKey === undefined || socket) return;
    const connection = new WebSocket(apiUrl.replace(/^http/, 'ws'));
    let connected = false;
    socket = connection;
    connection.onopen = () => {
      connected = true;
      // Never in the address, which others may log.
      connection.send(JSON.stringify({ api_key: apiKey }));
      dispatch(removeNotificationsByTypeAction(['SYNC_COULD_NOT_CONNECT']));
    };
    connection.onmessage = () => dispatch(callSyncAction());
    connection.onclose = () => {
      if (socket !== connection) return;
      socket = undefined;
      if (connected) setTimeout(() => socket || reconnectLiveConnection(), RETRY_DELAY);
      // Offline is no failure: the network's return connects again.
      else if (navigator.onLine) dispatch(addNotificationAction({ type: 'SYNC_COULD_NOT_CONNECT' }));
    };
  }

  function disconnect() {
    const connection = socket;
    apiKey = undefined;
    socket = undefined;
    connection?.close();
  }

  /** Changes may have been missed meanwhile, so a sync goes with it. */
  function reconnectLiveConnection() {
    if (apiKey === undefined || !navigator.onLine) return;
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
