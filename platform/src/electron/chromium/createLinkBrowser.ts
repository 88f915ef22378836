import type { Connection } from './Connection';
import { launchChromium } from './launchChromium';

const place = { left: 60, top: 40, width: 1000, height: 760 };

/** Opens a window with an address bar, as browsers have it. */
export async function openPlainWindow(
  connection: Connection,
  url: string,
  browserContextId?: string,
): Promise<void> {
  const { targetId } = await connection.send<{ targetId: string }>('Target.createTarget', {
    url,
    browserContextId,
    newWindow: true,
  });
  const { windowId } = await connection.send<{ windowId: number }>('Browser.getWindowForTarget', {
    targetId,
  });
  await connection.send('Browser.setWindowBounds', { windowId, bounds: place });
}

/**
 * Stands for the user's own browser. It knows nothing of the program's cookies, and unlike the program's windows it keeps a
 * site from reading what others hold.
 */
export function createLinkBrowser(profile: string) {
  async function start() {
    const { connection, ended } = await launchChromium(profile, ['--no-startup-window']);
    void ended.then(() => {
      running = undefined;
    });
    // Of this one nothing is written down.
    const made = await connection.send<{ browserContextId: string }>('Target.createBrowserContext');
    return { connection, ended, ...made };
  }
  let running: ReturnType<typeof start> | undefined;
  return {
    async open(address: string): Promise<void> {
      running ??= start();
      const { connection, browserContextId } = await running;
      await openPlainWindow(connection, address, browserContextId);
    },
    /** Done when there is none any more. */
    async close(): Promise<void> {
      const browser = await running;
      void browser?.connection.send('Browser.close').catch(() => {});
      await browser?.ended;
    },
  };
}
