import type { ReportedError } from './reviewReport';

/** One report of a failure tells as much as hundreds of it. */
const SILENCE = 60 * 60 * 1000;

/** Tells of the errors of a report whether the same were reported within the last hour. */
export function createRepeatFilter(): (errors: readonly ReportedError[]) => boolean {
  const reported = new Map<string, number>();
  return (errors) => {
    const now = Date.now();
    for (const [text, time] of reported) if (now - time >= SILENCE) reported.delete(text);
    const text = errors.map(({ errorClass, errorMessage }) => `${errorClass}: ${errorMessage}`).join('\n');
    const isRepeated = reported.has(text);
    if (!isRepeated) reported.set(text, now);
    return isRepeated;
  };
}
