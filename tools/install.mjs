import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { root, run } from './run.mjs';

const readPackages = (lockFile) => JSON.parse(readFileSync(join(root, lockFile), 'utf8')).packages;

/** Whether all that the lock file names is there. What serves other systems only is optional. */
function hasPackages() {
  if (!existsSync(join(root, 'node_modules/.package-lock.json'))) return false;
  const installed = readPackages('node_modules/.package-lock.json');
  return Object.entries(readPackages('package-lock.json')).every(
    ([place, { version, optional }]) =>
      optional ||
      // The rooms themselves. Some have packages of their own beside the shared ones.
      !place.includes('node_modules/') ||
      (installed[place]?.version === version && existsSync(join(root, place))),
  );
}

/** Installs the npm packages when some are missing or of another version than the lock file's. */
export function installPackages() {
  if (hasPackages()) return;
  const fresh = !existsSync(join(root, 'node_modules'));
  const command = fresh ? ['ci'] : ['install', '--no-save'];
  run('Installing npm packages (once, about half a minute)', 'npm', [
    ...command,
    '--no-audit',
    '--no-fund',
    '--loglevel=error',
  ]);
}

const onPath = (program) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .some((folder) => folder !== '' && existsSync(join(folder, program)));

/** Programs that take the place of Electron on Linux, and the Debian packages that bring each. */
const systemPrograms = {
  browser: {
    anyOf: ['chromium', 'chromium-browser', 'google-chrome'],
    // The browser's own fonts lack the letters of Chinese, Japanese and Korean names.
    debianPackages: ['chromium', 'fonts-wqy-microhei'],
  },
  virtualDisplay: { anyOf: ['Xvfb'], debianPackages: ['xvfb'] },
};

/** Installs missing system packages where that is allowed, else names the command that does it. */
export function installSystemPackages(...wanted) {
  if (process.platform !== 'linux') return;
  const missing = wanted
    .map((name) => systemPrograms[name])
    .filter(({ anyOf }) => !anyOf.some(onPath))
    .flatMap(({ debianPackages }) => debianPackages);
  if (missing.length === 0) return;
  const command = ['apt-get', 'install', '-y', '--no-install-recommends', ...missing];
  if (process.getuid?.() !== 0 || !onPath('apt-get')) {
    console.error(`Missing on this machine: ${missing.join(', ')}. Install with: sudo ${command.join(' ')}`);
    process.exit(1);
  }
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  console.log('\n> Reading the lists of system packages');
  spawnSync('apt-get', ['update', '-q'], { stdio: 'inherit', env });
  run(`Installing ${missing.join(', ')} (once, about a minute)`, command[0], command.slice(1), { env });
}
