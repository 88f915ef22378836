import type { HostScope } from './host';

interface ElementQuery {
  find(selector: string): ElementQuery;
  filter(test: (this: Element) => boolean): ElementQuery;
}

/** What the library reads and writes on the global scope of a page that loads it. */
export interface PageScope extends HostScope {
  RF?: object;
  /** Set by the load: whether the page had the library before. */
  rfAlreadyExists?: boolean;
  /** Set by the page before a second load: keep the singletons that are there. */
  doNotClobber?: boolean;
  /** Set by the load: the page bears the mark of the browser extension. */
  extensionExists?: boolean;
  isWorker?: boolean;
  $?: { fn?: Record<string, unknown> };
}

/** The builds of the extension and of the web app write their version numbers in here. */
const versions = { extension: '__RF_EXTENSION_VERSION__', webApp: '__RF_WEBAPP_VERSION__' };

function setVersions(scope: PageScope, productionBase: string | undefined): void {
  const development = Object.values(versions).every((version) => version.startsWith('__RF_'));
  scope.RF_EXTENSION_VERSION = development ? 0 : versions.extension;
  scope.RF_WEBAPP_VERSION = development ? 0 : versions.webApp;
  scope.RF_URL_BASE = development ? 'http://127.0.0.1:8080' : productionBase;
}

/** Finds elements by their whole name, prefix included, among what lies under a selection. */
function filterNode(this: ElementQuery, name: string): ElementQuery {
  return this.find('*').filter(function () {
    return this.nodeName.toLowerCase() === name.toLowerCase();
  });
}

/** Makes the library the page's global `RF`, or goes on with the one that an earlier load has put there. */
export function enterPage<T extends object>(scope: PageScope, fresh: T, productionBase?: string): T {
  scope.rfAlreadyExists ??= false;
  if (scope.RF) {
    console.log('self.RF already exists -- not loading singletons');
    scope.rfAlreadyExists = true;
  } else scope.RF = fresh;
  if (scope.document?.getElementById('rf-extension-running')) scope.extensionExists = true;
  setVersions(scope, productionBase);
  if (!scope.rfAlreadyExists && scope.$?.fn) scope.$.fn.filterNode = filterNode;
  return scope.isWorker ? fresh : (scope.RF as T);
}

/** Whether a second load leaves the singletons of the first in place. */
export const keepsSingletons = (scope: PageScope): boolean =>
  scope.rfAlreadyExists === true && scope.doNotClobber === true;
