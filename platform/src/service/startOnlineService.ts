import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { type WebSocket, WebSocketServer } from 'ws';
import { type Accounts, createAccounts } from './accounts';
import { createCitationDataRoutes } from './citationData';
import { type Answer, createFront, json, type Routes, type ServiceRequest } from './http';
import { createIntake } from './reports';
import { serviceEnvironment } from './serviceEnvironment';
import { createUpdateFeed } from './updates';
import { webAppPage } from './webApp';
import { websiteRoutes } from './website';
import { searchRoutes } from './works';

export interface OnlineServiceOptions {
  /** Any free one by default. */
  port?: number;
  /** Where the service keeps what must outlive it. Without one it forgets. */
  folder?: string;
}

/** The lines on which programs hear that their library has changed elsewhere. The first message names the key. */
function acceptLiveConnections(sockets: WebSocketServer, { findClient }: Accounts): Set<WebSocket> {
  const connected = new Set<WebSocket>();
  sockets.on('connection', (socket) => {
    socket.once('message', (data) => {
      const { api_key } = JSON.parse(String(data));
      if (!findClient(api_key)) return socket.close(4403, 'API key not valid');
      connected.add(socket);
      socket.once('close', () => connected.delete(socket));
    });
  });
  return connected;
}

/** Stands in for the online service and for the services that take reports and deliver updates. */
export async function startOnlineService({ port = 0, folder }: OnlineServiceOptions = {}) {
  const accounts = createAccounts(folder && join(folder, 'clients.json'));
  const { routes: updateRoutes, publishUpdate } = createUpdateFeed();
  const { routes: intakeRoutes, ...intake } = createIntake();
  const requests: ServiceRequest[] = [];
  const answers = new Map<string, Answer>();

  const routes: Routes = {
    'GET /ping': ({ query }) => accounts.checkKey(query.get('api_key')) ?? json({ ping: 'pong' }),
    'GET /webapp': () => ({ body: '<!doctype html><title>Reflorium</title><h1>Your library</h1>' }),
    ...websiteRoutes,
    'GET /app': () => ({ body: webAppPage }),
    ...accounts.routes,
    ...createCitationDataRoutes(accounts),
    ...searchRoutes,
    ...updateRoutes,
    ...intakeRoutes,
  };
  const server = createFront({
    routes,
    intercept(request) {
      requests.push(request);
      return answers.get(request.path);
    },
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  const sockets = new WebSocketServer({ server });
  const connected = acceptLiveConnections(sockets, accounts);
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  return {
    address,
    /** Rows of a build's environment table that send a program here with everything. */
    environment: serviceEnvironment(address),
    /** Programs that a user has signed in with. One that is taken away has no valid key any more. */
    clients: accounts.clients,
    /** Every request so far. */
    requests,
    /** Answers that take the place of the service's own, by path. */
    answers,
    ...intake,
    publishUpdate,
    /** Tells every connected program that its library has changed. */
    notifyPrograms(): void {
      for (const socket of connected) socket.send('{}');
    },
    async stop(): Promise<void> {
      for (const socket of sockets.clients) socket.terminate();
      const closed = once(server, 'close');
      server.close();
      server.closeAllConnections();
      await closed;
    },
  };
}

export type OnlineService = Awaited<ReturnType<typeof startOnlineService>>;
