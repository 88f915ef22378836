import { lazy } from './text/lazy';

const collator = lazy(() => new Intl.Collator(undefined, { numeric: true }));

/** Compares names as people sort them: "2 Methods" before "10 Results", and "7 notes" before "007 notes". */
export function sortAlphaNumeric(a: string, b: string): number {
  const [numberA, numberB] = [/^\d+/.exec(a)?.[0], /^\d+/.exec(b)?.[0]];
  const byNumber =
    numberA && numberB && (collator().compare(numberA, numberB) || numberA.length - numberB.length);
  return byNumber || collator().compare(a, b);
}
