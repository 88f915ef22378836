import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { crashReporter } from '../../bugsnag/common/logToBugsnag';
import type { CrossFetch } from '../../crossFetch/common/crossFetch';
import { createAppStore } from '../../entry/common/createAppStore';
import { logger } from '../../logger/common/logger';
import { createApi } from './createApi';
import { getUrlWithQuery } from './query';

const fetch = vi.fn<CrossFetch>();
const store = createAppStore({ platform: 'mac', middleware: [] });
const dispatch = vi.spyOn(store, 'dispatch');
const report = vi.spyOn(crashReporter, 'report').mockResolvedValue();
const error = vi.spyOn(logger.log, 'error');
const verbose = vi.spyOn(logger.log, 'verbose');
const { backendClient, vexaClient, isOnline } = createApi({ fetch, store });

beforeEach(() => void fetch.mockImplementation(async () => new Response('{}')));
afterEach(() => void vi.clearAllMocks());

const answerWith = (body: string, status = 200) =>
  fetch.mockImplementation(async () => new Response(body, { status }));

test('a query is encoded in a way that all servers understand', () => {
  expect(getUrlWithQuery('works')).toBe('works');
  expect(
    getUrlWithQuery('works', {
      q: 'a b&c',
      from: 20,
      match: ['x:1', 'y'],
      on: true,
      none: undefined,
      cut: '\ud83d',
    }),
  ).toBe('works?q=a%20b%26c&from=20&match=x%3A1&match=y&on=true&none=&cut=%EF%BF%BD');
});

test('the body decides about success, whatever the status', async () => {
  const outcomes: [body: string, status: number, success: boolean, offline: boolean][] = [
    ['{"hits":[]}', 404, true, false],
    ['{"error":{"status":404,"msg":"Not found"}}', 200, false, false],
    ['<html>Log in to this hotspot</html>', 200, false, true],
    ['null', 200, false, true],
  ];
  for (const [body, status, success, offline] of outcomes) {
    answerWith(body, status);
    const result = await backendClient.get('api/styles');
    expect([backendClient.isSuccessResult(result), backendClient.isFetchError(result)]).toEqual([
      success,
      offline,
    ]);
    expect(backendClient.getSuccessJsonOrNull(result) !== null).toBe(success);
  }
  fetch.mockRejectedValue(new Error('net::ERR_INTERNET_DISCONNECTED'));
  expect(await backendClient.get('api/styles')).toMatchObject({ json: null, error: expect.any(Error) });
  expect(await isOnline()).toBe(false);
  expect(report).not.toHaveBeenCalled();
});

test('only the refusal of the key signs out, and only failures of the service are reported', async () => {
  const refuse = (status: number, msg: unknown) => answerWith(JSON.stringify({ error: { status, msg } }));
  refuse(403, 'API key not valid');
  await vexaClient.get('works');
  expect(dispatch).not.toHaveBeenCalled();
  await backendClient.get('ping', { api_key: 'key-1', other: 'a b' });
  const signOut = { type: 'LOGOUT_START', payload: { invalidAPIKey: true } };
  expect(dispatch).toHaveBeenCalledWith(signOut);
  expect(verbose).toHaveBeenLastCalledWith('[API BACKEND] GET ping?api_key=HIDDEN&other=a%20b');
  expect(error.mock.lastCall?.[0]).toMatch(/^\[API BACKEND\] GET 200 ping\?api_key=HIDDEN/);
  refuse(403, 'Not yours');
  await backendClient.get('ping');
  refuse(403, 5);
  await backendClient.get('ping');
  expect([dispatch.mock.calls, report.mock.calls]).toEqual([[[signOut]], []]);
  refuse(500, 'Down');
  await backendClient.get('ping');
  refuse(400, 'Query failed schema validation: q "ada smith" sleep');
  await vexaClient.get('works', { q: '"ada smith" sleep', from: 0 });
  expect(verbose).toHaveBeenLastCalledWith('[API VEXA] GET works?q=HIDDEN&from=0');
  expect(error.mock.lastCall?.[0]).not.toContain('ada');
  expect(report.mock.calls.map(([failure]) => (failure as Error).message)).toEqual([
    '{"status":500,"msg":"Down"}',
    '{"status":400,"msg":"Query failed schema validation: q HIDDEN"}',
  ]);
});

test('requests have the headers and bodies that the service requires', async () => {
  const lastRequest = () => {
    const [address, options] = fetch.mock.lastCall!;
    return [options?.method, address, Object.fromEntries(new Headers(options?.headers)), options?.body];
  };
  const json = { accept: 'application/json', 'content-type': 'application/json' };
  await vexaClient.get('works', { q: encodeURIComponent('a&b'), match: 'pubtype:ARTICLE' }, true);
  expect(lastRequest()).toEqual([
    'GET',
    'http://vexa.test/works?q=a%26b&match=pubtype:ARTICLE',
    { 'x-source-app': 'desktop/vexa' },
    undefined,
  ]);
  await backendClient.post('api/convert/GoogleDocs', { a: 1 }, { v: 3 });
  expect(lastRequest()).toEqual(['POST', 'http://api.test/api/convert/GoogleDocs?v=3', json, '{"a":1}']);
  await backendClient.delete('api/clients', { api_key: 'key-1' });
  expect(lastRequest()).toEqual(['DELETE', 'http://api.test/api/clients', json, '{"api_key":"key-1"}']);
});
