import { afterAll } from 'vitest';
import { host } from '../src/host';

const given = { ...host };

/** What a test file puts around the library goes with it. The library itself is made once in a process, and stays. */
afterAll(() => {
  const library = given.library ?? host.library;
  for (const name of Object.keys(host)) Reflect.deleteProperty(host, name);
  Object.assign(host, given, { library });
});
