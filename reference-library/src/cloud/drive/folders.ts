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

/**
 * The folders below the product folder by their paths. Where several have one path, the first that isn't in the trash
 * serves, and only what lies in that one counts: no file is put where it would be in the trash with a folder around it.
 */
export function createFolderInfo(files: DriveFiles, productFolder: string): Map<string, DriveFile> {
  const all = [...files.values()]
    .filter(isFolder)
    .sort((a, b) => Number(isTrashed(a)) - Number(isTrashed(b)));
  const folders = new Map<string, DriveFile>();
  const open = [{ id: productFolder, place: '' }];
  for (let next = open.pop(); next; next = open.pop()) {
    for (const folder of all) {
      const path = `${next.place}${folder.title}`.normalize();
      if (folder.parents?.[0]?.id !== next.id || folders.has(path)) continue;
      folders.set(path, folder);
      open.push({ id: folder.id, place: `${path}/` });
    }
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
