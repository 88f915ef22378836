import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Gives all tests of a run one temporary folder, which goes with whatever they and their programs have left there. */
export default () => {
  // Short, since the path of a socket may have no more than a hundred letters.
  const folder = mkdtempSync(join(tmpdir(), 'rf-'));
  for (const name of ['TMPDIR', 'TEMP', 'TMP']) process.env[name] = folder;
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
};
