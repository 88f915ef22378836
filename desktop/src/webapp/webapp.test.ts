import { startOnlineService, startTestDesktop } from '@reflorium/platform';
import { expect, test, vi } from 'vitest';
import { signInWithBrowser } from '../../test/signIn';
import { wait } from '../../test/wait';
import { phrase } from '../phrases/common/phrase';

type Entry = typeof import('../entry/main');

test('staff opens the web application from the tray, in one window, and sees when it is offline', async () => {
  const service = await startOnlineService();
  const program = await startTestDesktop<Entry>({
    environment: { ...service.environment, STAFF_EMAIL_SUFFIX: '@staff.org' },
  });
  const { application } = program;
  const findPage = (part: string) => application.windows().find((page) => page.url().includes(part));
  const openFromTray = () => findPage('tray')!.getByText(phrase('menu.tray.webapp')).click();
  try {
    await signInWithBrowser(program, 'ada@staff.org');
    await openFromTray();
    const page = await vi.waitUntil(() => findPage('/webapp'), wait);
    expect(await page.evaluate(() => Reflect.get(window, 'doVuvudud'))).toEqual({ version: '1.0.0-test' });
    const count = application.windows().length;
    await openFromTray();
    expect(application.windows()).toHaveLength(count);

    await page.close();
    service.answers.set('/webapp', { status: 503, body: 'Out of order' });
    for (const takeAway of [() => {}, service.stop]) {
      await takeAway();
      await openFromTray();
      const offline = await vi.waitUntil(() => findPage('/offline.html'), wait);
      await offline.getByRole('heading').waitFor();
      await offline.close();
    }
  } finally {
    await program.stop();
  }
});
