/** Returns a copy with only those fields whose names pass the test. */
export const pickFields = <Record extends object>(
  record: Record,
  isKept: (name: string) => boolean,
): Record => Object.fromEntries(Object.entries(record).filter(([name]) => isKept(name))) as Record;
