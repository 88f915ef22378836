import { readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Runs beside all tests: at their end, what programs kept in the tests' own processes goes too. */
export default () => () => {
  for (const name of readdirSync(tmpdir())) {
    if (!name.startsWith(`electron-${process.pid}-`)) continue;
    rmSync(join(tmpdir(), name), { recursive: true, force: true });
  }
};
