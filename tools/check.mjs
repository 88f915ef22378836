import { findImportFaults } from './importRules.mjs';
import { root, succeeds } from './run.mjs';

const colors = process.stdout.isTTY ? '--colors=force' : '--colors=off';
const biome = ['--no-install', 'biome', 'ci', '--error-on-warnings', colors, '.'];
const hasFormat = succeeds('Format and lint', 'npx', biome);
const hasTypes = succeeds('Types', 'npx', ['--no-install', 'tsc']);

console.log('\n> Imports between rooms and features');
const faults = findImportFaults(root);
for (const fault of faults) console.error(fault);
if (!hasFormat || !hasTypes || faults.length > 0) process.exit(1);
