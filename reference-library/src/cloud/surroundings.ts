import { host } from '../host';

/** How many tabs of the browser show the web app. */
export const countWebAppTabs = (): Promise<number> =>
  new Promise((resolve) => {
    const control = host.globalScope.chrome?.windows && host.library?.bg?.RemoteControl;
    if (control) control.getWebAppTabCount(resolve);
    else resolve(0);
  });
