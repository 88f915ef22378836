import { join } from 'node:path';
import type { PlatformId } from '../../app/common/platform';
import type { FileOperation } from './fileOperations';
import { type FolderKind, getInstalledName, getTemplateSource } from './templateFiles';

/** Type and creator that make a file a Word template for the Finder: WXTM, and nothing else. */
const finderInfo = `5758544D${'00'.repeat(28)}`;

interface Installation {
  kind: FolderKind;
  platform: PlatformId;
  /** The folder that Word reads. */
  folder: string;
  /** Where the program keeps its own copies. */
  source: string;
  /** What is there already, of any version. */
  installed: readonly string[];
  /** Else what is there goes, and nothing takes its place. */
  isInstalling: boolean;
}

/** What has to happen to files so that Word finds the template of this version, or none. */
export function planInstall({
  kind,
  platform,
  folder,
  source,
  installed,
  isInstalling,
}: Installation): FileOperation[] {
  const copy = join(folder, getInstalledName(kind));
  const operations: FileOperation[] = installed.map((path) => ({ kind: 'remove', path }));
  if (!isInstalling) return operations;
  operations.push({ kind: 'copy', from: join(source, getTemplateSource(kind)), to: copy });
  if (platform === 'mac' && kind === 'startup') {
    operations.push({ kind: 'setFinderInfo', path: copy, info: finderInfo });
  }
  return operations;
}
