import type { Pub } from '@reflorium/shared';
import { logRecordError } from './errors';

/** How far a reader is: the part that is done, and how many records there are. */
export type OnProgress = (progress: { progress: number; totalCount: number }) => void;

/** Reads the records of a file one by one. One that fails is logged, and the others are read all the same. */
export function readEach<E>(
  format: string,
  entries: readonly E[],
  read: (entry: E) => Pub | undefined,
  onProgress?: OnProgress,
  progressEvery = 1,
): Pub[] {
  const totalCount = entries.length;
  return entries.flatMap((entry, at) => {
    if (at % progressEvery === 0) onProgress?.({ progress: at / totalCount, totalCount });
    try {
      return read(entry) ?? [];
    } catch (error) {
      logRecordError(format, error);
      return [];
    }
  });
}
