const codes = /^(SQLITE_(CANTOPEN|FULL|IOERR|READONLY)|EDQUOT|ENOSPC|EROFS)/;

/**
 * Whether this computer can't keep what it was given, most often since its disk is full. The database's errors are plain
 * records once they come from another thread.
 */
export const isStorageFailure = (error: unknown): boolean =>
  typeof error === 'object' && error !== null && 'code' in error && codes.test(String(error.code));
