import { findImportFaults } from './importRules.mjs';
import { root, run } from './run.mjs';

run('Format and lint', 'npx', ['--no-install', 'biome', 'ci', '--error-on-warnings', '.']);
run('Types', 'npx', ['--no-install', 'tsc']);

console.log('\n> Imports between rooms');
const faults = findImportFaults(root);
for (const fault of faults) console.error(fault);
if (faults.length > 0) process.exit(1);
