import { host } from '../host';
import { isDev, isStaging } from './globals';
import { callback } from './objects';

type Stage = 'dev' | 'stage' | 'production';

/** The place where the service keeps files. */
function storageOf(stage: 'staging' | 'production'): string[] {
  const address = host.servers?.storage?.[stage];
  return address ? [`${address}/*`] : [];
}

/** Every sub-domain of the service in a stage, and its storage. */
function originsOf(stage: 'staging' | 'production'): string[] {
  const address = host.servers?.web?.[stage];
  const domain = address && new URL(address).hostname.split('.').slice(-2).join('.');
  return [...(domain ? [`*://*.${domain}/`] : []), ...storageOf(stage)];
}

/** The origins that the browser extension asks its browser for. */
export const targets = {
  get reflorium(): Record<Stage, string[]> {
    return {
      dev: ['http://127.0.0.1:4000/*', 'http://127.0.0.1:8080/*', ...storageOf('staging')],
      stage: originsOf('staging'),
      production: originsOf('production'),
    };
  },
  all: ['http://*/', 'https://*/'],
};

const permissions = () => host.globalScope.chrome?.permissions;

/** Calls back with whether the extension may read the address. Elsewhere nobody asks. */
export function checkURL(address: string, done: unknown): void {
  const api = permissions();
  if (!api) callback(done, undefined, [true]);
  else api.contains({ origins: [address] }, (granted) => callback(done, undefined, [granted]));
}

export function getTargetURLs(target: string): string[] {
  if (target === 'all') return targets.all;
  if (target !== 'reflorium') return [];
  const { dev, stage, production } = targets.reflorium;
  if (isDev()) return dev;
  return isStaging() ? stage : production;
}

/** Has the browser ask its user, and calls back with the answer. */
export function request(origins: string[], done: unknown): void {
  permissions()?.request({ origins }, (granted) => callback(done, undefined, [granted]));
}
