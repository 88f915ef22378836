import type { TestDesktop } from '@reflorium/platform';
import { vi } from 'vitest';
import { wait } from './wait';

type Entry = typeof import('../src/entry/main');

/** Signs in through the browser as a user does. The program needs an online service. */
export async function signInWithBrowser(
  program: TestDesktop<Entry>,
  email = 'ada@example.org',
): Promise<void> {
  await program.run(async ({ entry }) => {
    (await entry.ready)!.store.dispatch({ type: 'LOGIN_START' });
  });
  const browser = await program.findLinkedPage('/auth/desktop');
  await browser.getByLabel('E-mail').fill(email);
  await browser.getByRole('button', { name: 'Sign in' }).click();
  const getView = () => program.run(async ({ entry }) => (await entry.ready)!.store.getState().ui.view);
  await vi.waitUntil(async () => (await getView()).startsWith('success'), wait);
  await browser.close();
}
