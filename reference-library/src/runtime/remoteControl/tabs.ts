import type { BrowserTab, BrowserWindow, TabProperties } from '../../browser';
import { host } from '../../host';
import type { PortMessage } from '../messenger';
import { getTabId } from '../notices';
import { callback } from '../objects';

/** What is shown, in which tab, and in which viewer. */
export interface ViewResult {
  url: string;
  tabId?: number;
  viewer?: string;
}

export interface TabRequest {
  /** Only true itself counts. */
  openInCurrentTab?: unknown;
  openInBackground?: unknown;
  viewer?: string;
}

export const isOn = (value: unknown): boolean => value === true || value === 1;

/** The browser's interface, which only the extension has. */
export function browser(): Required<
  Pick<NonNullable<typeof host.globalScope.chrome>, 'tabs' | 'windows' | 'scripting'>
> {
  const { tabs, windows, scripting } = host.globalScope.chrome ?? {};
  if (!tabs || !windows || !scripting) throw new Error('Only the browser extension controls tabs');
  return { tabs, windows, scripting };
}

export const allWindows = (): Promise<BrowserWindow[]> => browser().windows.getAll({ populate: true });

/** Opens a tab beside the active one. */
export async function createTab(tab: TabProperties): Promise<BrowserTab> {
  const { tabs } = browser();
  const [active] = await tabs.query({ active: true });
  return tabs.create({ ...(active?.index !== undefined && { index: active.index + 1 }), ...tab });
}

/** Opens a tab out of the caller's. */
export const openFromCaller = (
  url: string,
  message: PortMessage,
  openInBackground?: unknown,
): Promise<BrowserTab> => {
  const openerTabId = getTabId(message);
  return createTab({
    url,
    ...(openerTabId !== undefined && { openerTabId }),
    active: !isOn(openInBackground),
  });
};

/** The dark and the light viewer are one page. */
const comparedUrl = (url = '') => url.replace('view-dm.html', 'view.html');

/** The tab that shows an address: the last one in the last window that has any. */
async function checkWindows(url: string): Promise<BrowserTab | undefined> {
  const open = (await allWindows()).flatMap((window) => window.tabs ?? []);
  return open.findLast((tab) => comparedUrl(tab.url) === comparedUrl(url));
}

/** Shows an address: in the caller's tab, in the one that shows it already, or in a new one. */
export async function showAddress(
  request: TabRequest,
  url: string,
  message: PortMessage,
): Promise<ViewResult> {
  const { viewer, openInCurrentTab, openInBackground } = request;
  const { tabs } = browser();
  const caller = getTabId(message);
  if (openInCurrentTab === true && caller !== undefined) {
    await tabs.update(caller, { url });
    return { url, tabId: caller, viewer };
  }
  const found = await checkWindows(url);
  if (found) await tabs.update(found.id, { active: true });
  const tab = found ?? (await openFromCaller(url, message, openInBackground));
  return { url, tabId: tab.id, viewer };
}

/** Tells a caller what comes of a piece of work: the result, or what went wrong last. */
export function tell<T>(work: Promise<T>, done: unknown): void {
  work
    .then(
      (result) => callback(done, undefined, [result]),
      (error) => callback(done, undefined, [undefined, error]),
    )
    .catch(host.reportError);
}

/** What other parts of the extension's own code call with a callback. */
export const tabSteps = {
  createTabWrapper: (tab: TabProperties, done: unknown): void => tell(createTab(tab), done),

  openTab: (
    { url, openInBackground }: { url: string; openInBackground?: unknown },
    done: unknown,
    message: PortMessage,
  ): void => tell(openFromCaller(url, message, openInBackground), done),

  createOrNavigateTab: (request: TabRequest, url: string, message: PortMessage, done: unknown): void =>
    tell(showAddress(request, url, message), done),
};
