import { lazy } from '@reflorium/shared';
import texts from './data/tests.json?raw';
import type { DriverTest, MetaDriverRule } from './types';

const tests = lazy(() => new Map<string, DriverTest[]>(Object.entries(JSON.parse(texts))));

/** Rules without such a list, not even an empty one. */
const untested = new Set(['UpToDate', 'EbscoHost']);

/** Gives the rules the pages of their sites with what the references of these must hold. They are read when asked for. */
export function addTests(drivers: readonly MetaDriverRule[]): void {
  for (const driver of drivers) {
    if (untested.has(driver.name)) continue;
    Object.defineProperty(driver, 'tests', { get: () => tests().get(driver.name) ?? [], enumerable: true });
  }
}
