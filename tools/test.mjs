import { installPackages, installSystemPackages } from './install.mjs';
import { run } from './run.mjs';

installPackages();
installSystemPackages();
run('Checks', process.execPath, ['tools/check.mjs']);
run('Tests', 'npx', ['--no-install', 'vitest', 'run']);
