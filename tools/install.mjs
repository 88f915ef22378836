import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { root, run } from './run.mjs';

/** Installs the npm packages when they are missing or older than the lock file. */
export function installPackages() {
  const stampFile = join(root, 'node_modules', '.installed-lock');
  const stamp = createHash('sha1')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return;
  run('Installing npm packages (once, about half a minute)', 'npm', ['ci', '--no-audit', '--no-fund']);
  writeFileSync(stampFile, stamp);
}

const onPath = (program) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .some((folder) => folder !== '' && existsSync(join(folder, program)));

/** Programs that the Electron stand-in needs on Linux, and the Debian package that brings each. */
const systemPrograms = [
  { anyOf: ['chromium', 'chromium-browser', 'google-chrome'], debianPackage: 'chromium' },
  { anyOf: ['Xvfb'], debianPackage: 'xvfb' },
];

/** Installs missing system packages where that is allowed, else names the command that does it. */
export function installSystemPackages() {
  if (process.platform !== 'linux') return;
  const missing = systemPrograms.filter(({ anyOf }) => !anyOf.some(onPath)).map((row) => row.debianPackage);
  if (missing.length === 0) return;
  const command = `apt-get install -y --no-install-recommends ${missing.join(' ')}`;
  if (process.getuid?.() !== 0 || !onPath('apt-get')) {
    console.error(`Missing on this machine: ${missing.join(', ')}. Install it with: sudo ${command}`);
    process.exit(1);
  }
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync('apt-get', ['update', '-q'], { stdio: 'inherit', env });
  run(`Installing ${missing.join(', ')} (once, about a minute)`, 'sh', ['-c', command], { env });
}
