/** The versions of one file, by their MD5. */
export interface Versions {
  /** What the attachment's record says. Another computer may have written it. */
  recorded?: string | undefined;
  inDrive: string;
  /** The file on this computer, if there is one. */
  here?: string | undefined;
  /** What this computer and the drive both had when they last agreed. */
  agreed?: string | undefined;
  /** What the service keeps. */
  atService?: string | undefined;
  /** The record waits for the drive. */
  isWaiting: boolean;
}

export interface ContentDecision {
  /** "keepBoth": each side has changes of its own, or nobody can tell which is older. */
  action: 'none' | 'download' | 'upload' | 'keepBoth';
  /** The record needs nothing more afterwards. Otherwise another computer still has a version to upload. */
  settles: boolean;
}

/** Which way the content of a file goes. No version is replaced unless it is known to lie behind the other. */
export function compareContent(versions: Versions): ContentDecision {
  const { recorded, inDrive, here, agreed, atService, isWaiting } = versions;
  const isElsewhere = isWaiting && !!recorded && ![inDrive, here, agreed].includes(recorded);
  const decide = (action: ContentDecision['action']) => ({
    action,
    settles: action !== 'keepBoth' && !isElsewhere,
  });
  if (here === inDrive || (!here && recorded === inDrive)) {
    // Unless both sides have just come together, a record that differs knows of a newer version elsewhere.
    const isBehind = isWaiting && !!recorded && recorded !== inDrive && (!agreed || agreed === inDrive);
    return { action: 'none', settles: !isBehind };
  }
  // Where there was a file, or may be a version that nobody has uploaded, it may only be out of reach just now. If it is
  // gone, opening the attachment fetches the drive's copy.
  if (!here) return decide(agreed || isElsewhere ? 'none' : 'download');
  if (!agreed) return decide(here === atService ? 'download' : 'keepBoth');
  if (here === agreed) return decide('download');
  return decide(inDrive === agreed && !isElsewhere ? 'upload' : 'keepBoth');
}
