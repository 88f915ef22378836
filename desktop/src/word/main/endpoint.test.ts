import { once } from 'node:events';
import { request, type Server } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { crashReporter } from '../../bugsnag/common/logToBugsnag';
import { type RequestHandler, startEndpoint } from './endpoint';

const handle = vi.fn<RequestHandler>((_request, response) => void response.end('served'));
let server: Server;
let port: number;

beforeAll(async () => {
  server = await startEndpoint(0, handle);
  port = (server.address() as AddressInfo).port;
});
afterAll(() => server.close());
beforeEach(() => void handle.mockClear());

/** Sends exactly these headers, unlike fetch. */
const send = (method: string, path: string, headers: Record<string, string>, body = '') =>
  new Promise<number | undefined>((resolve, reject) => {
    request({ port, host: '127.0.0.1', method, path, headers, setHost: false }, (response) => {
      response.resume();
      resolve(response.statusCode);
    })
      .on('error', reject)
      .end(body);
  });

it.each([
  ['no headers', {}],
  ['a loopback address', { Host: '127.0.0.1:6969' }],
  ['a loopback name', { Host: 'LOCALHOST' }],
  ['a loopback address of the newer kind', { Host: '[::1]:1' }],
  ["the address bar's mark", { Host: 'localhost:6969', 'Sec-Fetch-Site': 'none' }],
])('serves a request with %s', async (_name, headers: Record<string, string>) => {
  expect(await send('POST', '/', headers, '<a/>')).toBe(200);
  expect(handle).toHaveBeenCalledOnce();
});

it.each([
  ["a page's origin", { Origin: 'https://example.com' }],
  ['a hidden origin', { Origin: 'null' }],
  ['a cross-site mark', { 'Sec-Fetch-Site': 'cross-site' }],
  ['a mark of the same site', { 'Sec-Fetch-Site': 'same-site' }],
  ['a foreign name', { Host: 'example.com:6969' }],
  ['a name that begins like a loopback one', { Host: 'localhost.example.com' }],
  ['an empty name', { Host: '' }],
])('refuses a request with %s before anyone handles it', async (_name, headers: Record<string, string>) => {
  expect(await send('POST', '/upload/ABC', headers, 'x')).toBe(403);
  expect(await send('POST', '/test/ping', headers)).toBe(403);
  expect(handle).not.toHaveBeenCalled();
  expect(await send('GET', '/test/ping', headers)).toBe(200);
});

it('survives a request that fails or is broken off', async () => {
  const report = vi.spyOn(crashReporter, 'report').mockResolvedValue();
  const failure = new Error('unexpected');
  handle.mockRejectedValueOnce(failure);
  expect(await send('POST', '/', {}, '<a/>')).toBe(500);

  handle.mockImplementationOnce(async (incoming) => void (await once(incoming.resume(), 'end')));
  const word = connect(port, '127.0.0.1');
  word.write('POST / HTTP/1.1\r\nContent-Length: 9\r\n\r\n<a>');
  await expect.poll(() => handle.mock.calls.length).toBe(2);
  word.destroy();
  await expect
    .poll(() => report.mock.calls)
    .toEqual([[failure], [expect.objectContaining({ code: 'ECONNRESET' })]]);
  expect(await send('POST', '/', {}, '<a/>')).toBe(200);
});

it('never closes a connection that waits for the next request', async () => {
  const { headers } = await fetch(`http://127.0.0.1:${port}/test/ping`);
  expect([headers.get('connection'), headers.get('keep-alive')]).toEqual(['keep-alive', null]);
});

it('fails when the port is taken', async () => {
  await expect(startEndpoint(port, handle)).rejects.toMatchObject({ code: 'EADDRINUSE' });
});
