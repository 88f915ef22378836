export interface UploadState {
  /** The first byte still to send. */
  offset: number;
  /** Requests in a row that got no answer, or one that helps nobody. */
  failures: number;
  /** Pieces in a row of which nothing has arrived. */
  stalls: number;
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

/** What follows an answer of the upload server. */
export function followAnswer(
  { offset, failures, stalls }: UploadState,
  { status, range, wasQuestion }: UploadAnswer,
  size: number,
): [UploadState, UploadStep] {
  if (status === 200 || status === 201) return [{ offset, failures, stalls }, 'complete'];
  const reached = status === 308 ? Math.min(extractRange(range, offset), size) : offset;
  if (status === 308 && reached < size && (wasQuestion || reached > offset)) {
    return [{ offset: reached, failures: 0, stalls: reached > offset ? 0 : stalls }, 'sendPiece'];
  }
  const isRefused = status > 0 && status < 500 && status !== 308;
  const next = {
    offset: reached,
    failures: failures + 1,
    stalls: wasQuestion ? stalls : stalls + 1,
  };
  const isOver = isRefused || next.failures > mostFailures || next.stalls > mostFailures;
  return [next, isOver ? 'fail' : 'wait'];
}
