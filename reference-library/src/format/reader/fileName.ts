/** A file name with its percent-encoded signs as characters, or nothing when it can't be decoded. */
export function decodeFileName(name: string): string | undefined {
  if (!name.includes('%')) return name;
  for (const decode of [decodeURIComponent, decodeURI]) {
    try {
      return decode(name);
    } catch {
      // A percent sign may mean itself.
    }
  }
  return undefined;
}
