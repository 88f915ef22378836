import { logger } from '../../logger/common/logger';

const running = new Map<string, number>();

/** Begins to measure how long something takes. One that runs already begins anew. */
export function startProfilerTimer(name: string): void {
  running.set(name, performance.now());
}

/** Writes the seconds to the log and gives them; null when no timer of that name runs. */
export function stopProfilerTimer(name: string): number | null {
  const start = running.get(name);
  if (start === undefined) return null;
  running.delete(name);
  const seconds = (performance.now() - start) / 1000;
  logger.log.verbose(`[SPEED PROFILER] ${name} took ${seconds} s`);
  return seconds;
}
