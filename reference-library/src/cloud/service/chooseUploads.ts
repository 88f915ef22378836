import type { AttachmentRecord } from '@reflorium/shared';
import { isBeingDownloaded, isDeleted } from '../records';

/** The service's listing says when an attachment was made, too. */
export type ListedAttachment = AttachmentRecord & { created?: number };

/** What a pass must know of its surroundings. */
export interface Surroundings {
  /** The user has asked for it. */
  forced: boolean;
  /** The import queue or the setup wizard held the sync back before. */
  wasHeldBack: boolean;
  webAppTabs: number;
  runningTasks: number;
  lastTaskStatus?: string | undefined;
}

const smallBatch = 10;
const longestListing = 1000;
export const largestFile = 104_857_600;

/** How many attachments the service is asked for. Nothing stands for all. */
export function getListingLimit({ forced, wasHeldBack, webAppTabs }: Surroundings): number | undefined {
  if (forced || wasHeldBack) return longestListing;
  return webAppTabs > 0 ? undefined : 1;
}

/** What of the service's listing can be uploaded, the newest first. */
export const sortListing = (listing: readonly ListedAttachment[]): ListedAttachment[] =>
  [...listing]
    .sort((a, b) => (b.created ?? 0) - (a.created ?? 0))
    .filter((attachment) => {
      if (isBeingDownloaded(attachment) || isDeleted(attachment)) return false;
      if ((attachment.filesize ?? 0) <= largestFile) return true;
      console.log(`Larger than max filesize, not uploading: ${attachment.filename}`);
      return false;
    });

/** What a pass uploads: all when the user has asked for it, else what fits beside his other work. */
export function chooseUploads(
  listed: readonly ListedAttachment[],
  isSkipped: (id: string) => boolean,
  surroundings: Surroundings,
): readonly ListedAttachment[] {
  const { forced, wasHeldBack, webAppTabs, runningTasks, lastTaskStatus } = surroundings;
  if (forced) return listed;
  if (runningTasks > 0) return [];
  const known = listed.filter(({ _id = '' }) => !isSkipped(_id));
  if (webAppTabs === 0) return known.slice(0, smallBatch);
  return wasHeldBack && lastTaskStatus === 'CANCELED' ? [] : known;
}
