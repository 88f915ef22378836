import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { logger } from '../../logger/common/logger';

export type RequestHandler = (request: IncomingMessage, response: ServerResponse) => void | Promise<void>;

export const ENDPOINT_ADDRESS = '127.0.0.1';
export const ENDPOINT_PORT = 6969;

const loopbackHost = /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/i;

/**
 * Why a request is not from a program on this computer, or undefined. Browsers send "Origin" or "Sec-Fetch-Site" for
 * what a web page starts, and a foreign host name when a page's own name was pointed at this computer.
 */
export function refusalReason({ headers }: Pick<IncomingMessage, 'headers'>): string | undefined {
  const { host, origin, 'sec-fetch-site': site } = headers;
  if (origin !== undefined) return `Origin ${origin}`;
  if (site !== undefined && site !== 'none') return `Sec-Fetch-Site ${site}`;
  if (host !== undefined && !loopbackHost.test(host)) return `Host ${host}`;
  return undefined;
}

/** Web pages may ask whether the program runs, but nothing else. */
export const isProbe = ({ method, url }: Pick<IncomingMessage, 'method' | 'url'>) =>
  method === 'GET' && url === '/test/ping';

/**
 * Word keeps its connection for the next request, however late that comes. With a limit, a program that was busy when it
 * ran out would close the connection on a request that it has not read yet.
 */
const serverOptions = { keepAliveTimeout: 0, requireHostHeader: false };

/** Serves Word's template, and ends when the server listens. Fails when the port is taken. */
export function startEndpoint(port: number, handleWordRequest: RequestHandler): Promise<Server> {
  const server = createServer(serverOptions, async (request, response) => {
    const reason = isProbe(request) ? undefined : refusalReason(request);
    if (reason !== undefined) {
      logger.log.warn(`[IPC] Refused ${request.method} request to ${request.url}: ${reason}`);
      // The connection ends with the answer, so that the rest of the body isn't even received.
      response.writeHead(403, { Connection: 'close' }).end('Forbidden');
      return;
    }
    try {
      await handleWordRequest(request, response);
    } catch (error) {
      // One request that fails, or that Word breaks off, must not end the program.
      logToBugsnag(error);
      if (!response.headersSent) response.statusCode = 500;
      response.end();
    }
  });
  return new Promise((resolve, reject) => {
    server.on('error', (error) => (server.listening ? logToBugsnag(error) : reject(error)));
    server.listen(port, ENDPOINT_ADDRESS, () => {
      logger.log.info('[IPC] Server listening');
      resolve(server);
    });
    logger.log.info(`[IPC] Starting server on ${ENDPOINT_ADDRESS}:${port}`);
  });
}
