import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';

/** Gives all tests of a run one temporary folder, which goes with whatever they and their programs have left there. */
export default (project: TestProject) => {
  // Short, since the path of a socket may have no more than a hundred letters.
  const folder = mkdtempSync(join(tmpdir(), 'rf-'));
  for (const name of ['TMPDIR', 'TEMP', 'TMP']) process.env[name] = folder;
  // What `makeOnce` keeps there is out of date when files have changed.
  project.onTestsRerun(() => rmSync(join(folder, 'once'), { recursive: true, force: true }));
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
};
