/** How far an upload has got: the first byte still to send, and how often in a row it has come no further. */
export interface UploadState {
  offset: number;
  failures: number;
}

export interface UploadAnswer {
  /** 0 when the line broke. */
  status: number;
  /** What the server says it holds, such as "bytes=0-99". */
  range?: string | null;
  /** It was only asked what it holds. */
  wasQuestion: boolean;
}

/**
 * sendPiece ──more wanted──> sendPiece ──stored──> complete
 *     │                          ^
 *   broken, or no further        │ more wanted
 *     v                          │
 *   wait ───────────────────> question ──broken──> wait … fail
 */
export type UploadStep = 'sendPiece' | 'wait' | 'complete' | 'fail';

const mostFailures = 4;

/** The first byte that the server lacks. */
export const extractRange = (range: string | null | undefined, offset: number): number => {
  const last = /(\d+)\s*$/.exec(range ?? '')?.[1];
  return last === undefined ? offset : Number(last) + 1;
};

/** What follows an answer of the upload server. Only bytes that have arrived restart the count of failures. */
export function followAnswer(
  { offset, failures }: UploadState,
  { status, range, wasQuestion }: UploadAnswer,
  size: number,
): [UploadState, UploadStep] {
  if (status === 200 || status === 201) return [{ offset, failures }, 'complete'];
  if (status === 308) {
    const reached = extractRange(range, offset);
    if (reached < size && reached > offset) return [{ offset: reached, failures: 0 }, 'sendPiece'];
    if (reached < size && wasQuestion) return [{ offset: reached, failures }, 'sendPiece'];
    offset = Math.min(reached, size);
  } else if (status > 0 && status < 500) return [{ offset, failures }, 'fail'];
  if (failures >= mostFailures) return [{ offset, failures }, 'fail'];
  return [{ offset, failures: failures + 1 }, 'wait'];
}
