import type { Registration } from './citeproc';
import type { Processor } from './createProcessor';

/** No text holds such a number by chance. */
const first = 738_100_001;

/**
 * Lets references be formatted under numbers that stand for theirs, which are put into the text afterwards. So the text
 * can be kept when only these have changed. Neighbours stay neighbours, since styles write "[1]–[3]" for them.
 */
export function createStandIns(uses: Processor['uses'], registrations: readonly Registration[]) {
  const standIns = new Map<Registration, number>();
  const hasStandIns = uses.numbers && !uses.countedNumbers;
  let [last, standIn] = [0, first];
  for (const one of hasStandIns ? registrations.toSorted((a, b) => a.seq - b.seq) : []) {
    if (last > 0) standIn += Math.min(one.seq - last, 2);
    standIns.set(one, standIn);
    last = one.seq;
  }
  const numbers = new Map(Array.from(standIns, ([{ seq }, standIn]) => [String(standIn), String(seq)]));

  return {
    find: (one: Registration): number => standIns.get(one) ?? one.seq,

    use<Value>(format: () => Value): Value {
      const seqs = Array.from(standIns, ([one]) => [one, one.seq] as const);
      for (const [one, standIn] of standIns) one.seq = standIn;
      try {
        return format();
      } finally {
        for (const [one, seq] of seqs) one.seq = seq;
      }
    },

    putNumbers: (text: string): string =>
      numbers.size > 0 ? text.replace(/7381\d{5}/g, (standIn) => numbers.get(standIn) ?? standIn) : text,
  };
}
