/** Processor time, in milliseconds: what else runs on the machine hardly counts. */
function timeOf(work: () => void): number {
  const start = process.cpuUsage();
  work();
  const { user, system } = process.cpuUsage(start);
  return (user + system) / 1000;
}

/**
 * The parts that, repeated, make a text over which the work takes more than linear time. A text eight times as long
 * may take 24 times as long, where quadratic work takes 64 times. What a busy machine disturbed is measured again.
 */
export function findSlowTexts(
  parts: readonly string[],
  length: number,
  work: (text: string) => void,
): string[] {
  return parts.filter((part) => {
    const long = part.repeat(Math.ceil(length / part.length));
    const short = part.repeat(Math.ceil(length / 8 / part.length));
    for (let attempt = 0; attempt < 4; attempt++) {
      const shortTime = timeOf(() => work(short));
      const longTime = timeOf(() => work(long));
      // In less time than this, what the memory costs may grow faster than the work.
      if (longTime < 200 || longTime < 24 * shortTime) return false;
    }
    return true;
  });
}
