import { copyFileSync, mkdirSync, symlinkSync } from 'node:fs';
import { getResourcePath } from '../src/app/main/paths';
import { cslDataFolder, styleListPaths } from '../src/csl/main/folders';
import { makeCitationData } from '../tools/citationData.mjs';

const folder = await makeCitationData();

/** Lets a recorded program have its citation styles among its resources, and their list as after its first start. */
export function installStyles(): void {
  symlinkSync(folder, getResourcePath('static', 'data'));
  mkdirSync(cslDataFolder(), { recursive: true });
  copyFileSync(styleListPaths.bundled(false), styleListPaths.local(false));
}
