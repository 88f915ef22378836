import { startTestDesktop } from '@reflorium/platform';
import { expect, test } from 'vitest';
import type { AppAction } from '../../store/common/actions';

test('a second start opens the window, whose content is new each time', async () => {
  const desktop = await startTestDesktop<typeof import('../../entry/main')>();
  try {
    const { MAIN } = desktop.pages;
    const dispatch = (action: AppAction) =>
      desktop.run(async ({ entry }, given) => void (await entry.ready)?.store.dispatch(given), action);
    const isShown = () =>
      desktop.run(async ({ entry }) =>
        (await entry.ready)?.windowManager.getBrowserWindow('MAIN')?.isVisible(),
      );
    const content = MAIN.locator('#app > *').first();
    const mark = () => content.evaluate((element) => element.setAttribute('data-old', ''));

    await dispatch({ type: 'CLOSE_WINDOW', payload: { windowType: 'MAIN' } });
    expect(await content.isVisible()).toBe(false);
    await mark();
    expect(await desktop.startAgain()).toBe(0);
    await expect.poll(() => content.isVisible()).toBe(true);
    expect(await content.getAttribute('data-old')).toBeNull();
    expect(await isShown()).toBe(true);

    await mark();
    await dispatch({ type: 'CLOSE_WINDOW', payload: { windowType: 'MAIN' } });
    await expect.poll(isShown).toBe(false);
    expect(await content.isVisible()).toBe(false);
    expect(await content.getAttribute('data-old')).toBeNull();
  } finally {
    await desktop.stop();
  }
});
