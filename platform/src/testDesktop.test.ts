import { expect, test } from 'vitest';
import { startTestDesktop } from './testDesktop';

test('a second start ends and the first program hears of it', async () => {
  const desktop = await startTestDesktop({ environment: { RF_PLATFORM: 'win' } });
  try {
    expect(await desktop.pages.MAIN.evaluate(() => Reflect.get(window, 'doVuvudud').app.platform)).toBe(
      'win',
    );
    await desktop.run(({ electron: { app } }) => {
      app.once('second-instance', (_event, commandLine) => Object.assign(globalThis, { commandLine }));
    });
    expect(await desktop.startAgain('--cite')).toBe(0);
    const heard = () => desktop.run(() => Reflect.get(globalThis, 'commandLine'));
    await expect.poll(heard).toContain('--cite');
  } finally {
    await desktop.stop();
  }
});
