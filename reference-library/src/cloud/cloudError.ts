export type CloudErrorCode = 'AUTHENTICATE' | 'RETRY' | 'SPACE';

/** What ends a pass: the user must let the program in again, free some space, or it may be tried again later. */
export class CloudError extends Error {
  constructor(
    readonly code: CloudErrorCode,
    /** The server refused this one request; others may go well. */
    readonly isRefusal = false,
  ) {
    super(code);
  }
}

/** Anything that nobody foresaw may go well the next time. */
export function codeOf(error: unknown): CloudErrorCode {
  if (error instanceof CloudError) return error.code;
  console.error(error);
  return 'RETRY';
}
