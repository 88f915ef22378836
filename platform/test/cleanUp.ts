import { afterAll, vi } from 'vitest';

/** Many test files share a process, so each gives back what it has replaced there. */
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});
