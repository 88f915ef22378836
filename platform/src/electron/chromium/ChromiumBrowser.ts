import type { Point } from 'electron';
import type { DisplayArea } from '../desk';
import { reporterName } from '../page/protocol';
import type { Browser, Target } from './Browser';
import type { Connection } from './Connection';
import { type Chromium, launchChromium } from './launchChromium';

interface TargetInfo {
  targetId: string;
  type: string;
  url: string;
  openerId?: string;
}

/** Tells the display's measures now and whenever they change. */
const watchDisplay = `(() => {
  const report = window.${reporterName};
  const tell = () => report(JSON.stringify({
    bounds: { x: 0, y: 0, width: screen.width, height: screen.height },
    workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
    scaleFactor: devicePixelRatio,
  }));
  screen.addEventListener('change', tell);
  tell();
})()`;

/** One running Chromium. Its first window stays hidden and opens all others, which so have neither tabs nor address bar. */
export class ChromiumBrowser implements Browser {
  readonly connection: Connection;
  readonly headless: boolean;
  readonly pageScript: string;
  pointer: Point = { x: 0, y: 0 };
  display: DisplayArea | undefined;

  readonly #ended: Promise<unknown>;
  readonly #host: string;
  readonly #pointerSet: () => void;
  readonly #opening = new Map<string, (target: TargetInfo) => void>();
  readonly #gone = new Map<string, () => void>();
  #lastWindow = 0;

  static async launch(
    profile: string,
    pageScript: string,
    pointerSet: () => void,
    displayChanged: () => void,
  ): Promise<ChromiumBrowser> {
    const chromium = launchChromium(profile);
    const { connection } = chromium;
    const found = new Promise<TargetInfo>((resolve) => {
      connection.on<{ targetInfo: TargetInfo }>('Target.targetCreated', ({ targetInfo }) => {
        if (targetInfo.type === 'page') resolve(targetInfo);
      });
    });
    await connection.send('Target.setDiscoverTargets', { discover: true });
    const { targetId } = await found;
    const attached = { targetId, flatten: true };
    const { sessionId } = await connection.send<{ sessionId: string }>('Target.attachToTarget', attached);
    const browser = new ChromiumBrowser(chromium, sessionId, pageScript, pointerSet);
    await browser.#watchDisplay(displayChanged);
    return browser;
  }

  private constructor(
    { connection, headless, ended }: Chromium,
    host: string,
    pageScript: string,
    pointerSet: () => void,
  ) {
    this.connection = connection;
    this.headless = headless;
    this.pageScript = pageScript;
    this.#ended = ended;
    this.#host = host;
    this.#pointerSet = pointerSet;
    connection.on<{ targetInfo: TargetInfo }>('Target.targetInfoChanged', ({ targetInfo }) => {
      this.#opening.get(targetInfo.url)?.(targetInfo);
      this.#opening.delete(targetInfo.url);
    });
    connection.on<{ targetId: string }>('Target.targetDestroyed', ({ targetId }) => {
      this.#gone.get(targetId)?.();
      this.#gone.delete(targetId);
    });
  }

  async #watchDisplay(changed: () => void): Promise<void> {
    const first = new Promise<void>((resolve) => {
      const take = ({ payload }: { payload: string }) => {
        this.display = JSON.parse(payload);
        resolve();
        changed();
      };
      this.connection.on('Runtime.bindingCalled', take, this.#host);
    });
    void this.connection.send('Runtime.enable', {}, this.#host);
    void this.connection.send('Runtime.addBinding', { name: reporterName }, this.#host);
    void this.connection.send('Runtime.evaluate', { expression: watchDisplay }, this.#host);
    await first;
  }

  async openTarget(gone: () => void): Promise<Target> {
    // The address tells the new window from others that open at the same time.
    const address = `about:blank#${++this.#lastWindow}`;
    const opened = new Promise<TargetInfo>((resolve) => this.#opening.set(address, resolve));
    const expression = `window.open('${address}', '', 'popup,noopener,width=200,height=100')`;
    void this.connection.send('Runtime.evaluate', { expression, userGesture: true }, this.#host);
    const { targetId } = await opened;
    this.#gone.set(targetId, gone);
    const [{ sessionId }, { windowId }] = await Promise.all([
      this.connection.send<{ sessionId: string }>('Target.attachToTarget', { targetId, flatten: true }),
      this.connection.send<{ windowId: number }>('Browser.getWindowForTarget', { targetId }),
    ]);
    return { targetId, sessionId, windowId };
  }

  /** Asks something of the session that all windows share. */
  ask<Result>(method: string, params: Record<string, unknown> = {}): Promise<Result> {
    return this.connection.send<Result>(method, params, this.#host);
  }

  setPointer(x: number, y: number): void {
    this.pointer = { x, y };
    this.#pointerSet();
  }

  /** Ends Chromium when it has written down what it keeps. */
  async close(): Promise<void> {
    await this.connection.send('Browser.close').catch(() => {});
    await this.#ended;
  }

  leave(): void {
    void this.ask('Page.bringToFront').catch(() => {});
  }
}
