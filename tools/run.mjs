import { spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** Runs a command in the repository with its output shown; ends this process when it fails. */
export function run(title, command, args, options = {}) {
  console.log(`\n> ${title}`);
  const result = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  });
  if (result.status !== 0) {
    console.error(`\n${title}: failed (${[command, ...args].join(' ')})`);
    process.exit(result.status ?? 1);
  }
}

/** A build for developers finds the online service here. */
export const servicePort = 3528;
