import { installPackages, installSystemPackages } from './install.mjs';
import { run } from './run.mjs';

installPackages();
installSystemPackages('browser');
run('Checks', process.execPath, ['tools/check.mjs']);
const { build } = await import('./build.mjs');
await build();
run('Tests', 'npx', ['--no-install', 'vitest', 'run']);
