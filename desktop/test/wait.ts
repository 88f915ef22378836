import type { TestDesktop } from '@reflorium/platform';
import { vi } from 'vitest';

/** For `vi.waitUntil`: a busy machine may take its time. */
export const wait = { timeout: 30_000, interval: 50 };

/** Waits for the last step of the start. A failure before it ends the program without asking the user. */
export async function waitForStart({ readLog }: Pick<TestDesktop<unknown>, 'readLog'>): Promise<void> {
  // The log may go back to earlier runs.
  const readRun = () => readLog().split('Starting the app').at(-1) ?? '';
  await vi.waitUntil(() => readRun().includes('The app has started'), wait);
}
