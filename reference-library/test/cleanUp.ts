import { afterAll, vi } from 'vitest';
import { host } from '../src/host';

const given = { ...host };

/**
 * Many test files share a process, so each gives back what it has replaced there, and what it has put around the library.
 * The library itself is made once in a process, and stays.
 */
afterAll(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  const library = given.library ?? host.library;
  for (const name of Object.keys(host)) Reflect.deleteProperty(host, name);
  Object.assign(host, given, { library });
});
