import { afterEach, expect, test, vi } from 'vitest';

const { syncOverrides } = globalThis;
afterEach(() => {
  globalThis.syncOverrides = syncOverrides;
});

test('the library does not load before the program has said where the service is', async () => {
  vi.resetModules();
  globalThis.syncOverrides = undefined;
  await expect(import('./overrides')).rejects.toThrow('before `globalThis.syncOverrides` was set');
});
