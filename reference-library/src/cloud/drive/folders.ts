import { type DriveFile, type DriveFiles, isFolder, isTrashed } from './driveFile';

/** Folders by their titles from below the product folder down, such as "All Papers/A". */
export type FolderInfo = ReadonlyMap<string, DriveFile>;

export const trashedPapers = 'Trashed Papers';
export const ownFolders: ReadonlySet<string | undefined> = new Set([
  'All Papers',
  'Starred Papers',
  trashedPapers,
]);

/** Every folder above a file that is known, each once. */
export function findAncestors(file: DriveFile, files: DriveFiles): Set<string> {
  const found = new Set<string>();
  const open = [file];
  for (let next = open.pop(); next; next = open.pop()) {
    for (const { id, isRoot } of next.parents ?? []) {
      if (isRoot || found.has(id)) continue;
      found.add(id);
      const parent = files.get(id);
      if (parent) open.push(parent);
    }
  }
  return found;
}

/** The titles down to a folder, by its first parents; nothing when they don't lead to the product folder. */
function findPath(folder: DriveFile, files: DriveFiles, productFolder: string): string | undefined {
  const titles = [folder.title ?? ''];
  let parent = folder.parents?.[0];
  while (parent && parent.id !== productFolder) {
    const above = files.get(parent.id);
    if (parent.isRoot || !above || titles.length > files.size) return undefined;
    titles.unshift(above.title ?? '');
    parent = above.parents?.[0];
  }
  return parent && titles.join('/');
}

/** Where several folders have one path, the first that isn't in the trash serves. */
export function createFolderInfo(files: DriveFiles, productFolder: string): Map<string, DriveFile> {
  const folders = new Map<string, DriveFile>();
  for (const file of files.values()) {
    const path = isFolder(file) ? findPath(file, files, productFolder) : undefined;
    if (path === undefined) continue;
    const known = folders.get(path);
    if (!known || (isTrashed(known) && !isTrashed(file))) folders.set(path, file);
  }
  return folders;
}

/** The paths with all that lead to them, the shallowest first. */
export function expandPaths(paths: Iterable<string>): string[] {
  const all = new Set<string>();
  for (const path of paths) {
    const parts = path.split('/');
    for (const at of parts.keys()) all.add(parts.slice(0, at + 1).join('/'));
  }
  const depth = (path: string) => path.split('/').length;
  return [...all].sort((a, b) => depth(a) - depth(b));
}
