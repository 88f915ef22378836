import { expect, test } from 'vitest';
import { startTestDesktop } from './testDesktop';

test('a second start ends and the first program hears of it', async () => {
  const desktop = await startTestDesktop({ environment: { RF_PLATFORM: 'win' } });
  try {
    expect(await desktop.pages.MAIN.evaluate(() => Reflect.get(window, 'doVuvudud').app.platform)).toBe(
      'win',
    );
    const notice = desktop.run(
      ({ electron: { app } }) =>
        new Promise((resolve) => app.once('second-instance', (_event, commandLine) => resolve(commandLine))),
    );
    expect(await desktop.startAgain('--cite')).toBe(0);
    expect(await notice).toContain('--cite');
  } finally {
    await desktop.stop();
  }
});
