import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  resolve: {
    // A test's own process has no Electron. Here windows, tray and menus are plain records; see `recordedDesk`.
    alias: { electron: fileURLToPath(new URL('platform/src/electron/module/index.ts', import.meta.url)) },
  },
  test: {
    include: ['*/src/**/*.test.{ts,tsx}', 'tools/**/*.test.ts'],
    globalSetup: ['platform/test/removeData.ts'],
    setupFiles: ['desktop/test/environment.ts', 'local-library/test/setOverrides.ts'],
    // Eight browsers may start side by side on a machine that has other work to do.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
  },
});
