import type { DocPub } from '@reflorium/shared';
import { getReferenceId } from '../../../csl/common/getReferenceId';
import type { ClusterForCsl } from '../../../csl/common/types';
import { label } from './alignWords';
import { getPrintedOrder } from './wordFields';

/** The citations in Word, by id. */
type Shown = ReadonlyMap<string, { text: string }>;

/** Whether the program prints a citation as mere numbers, such as "[1]" and "(2, p. 45)". */
export const isOfNumbers = (printed: string): boolean => !/\p{L}{2}|\p{N}{4}/u.test(printed);

const numbers = new RegExp(String.raw`(?<!\d|${label})(\d{1,3})(?:[–-](\d{1,3}))?(?!\d)`, 'gu');

/** Returns all numbers in a text that could be works: 1, 2, 3 and 45 for "(1–3, 45)", but not the year 2020. */
const readNumbers = (text: string): number[] =>
  [...text.matchAll(numbers)].flatMap(([, from, to = from]) =>
    Array.from({ length: Math.max(1, Number(to) - Number(from) + 1) }, (_, i) => Number(from) + i),
  );

/** Whether all numbers of the printed text are in the text in Word, in the same order. */
export function hasNumbersOf(printed: string, text: string): boolean {
  const inText = readNumbers(text);
  return readNumbers(printed).every((number) => {
    const at = inText.indexOf(number);
    return at >= 0 && inText.splice(0, at + 1).length > 0;
  });
}

/** Returns for each work the numbers that stand in every citation of it, the lowest first. Ignores deleted citations. */
function findCandidates(document: readonly ClusterForCsl[], shown: Shown) {
  const works = new Map<string, { pub: DocPub; numbers: number[] }>();
  for (const { id, pubs } of document) {
    const text = shown.get(id)?.text;
    if (text === undefined) continue;
    const inText = readNumbers(text).sort((a, b) => a - b);
    for (const place of getPrintedOrder(pubs)) {
      const { _cite_options: _, ...pub } = pubs[place]!;
      const known = works.get(getReferenceId(pub));
      const numbers = known ? known.numbers.filter((one) => inText.includes(one)) : inText;
      works.set(getReferenceId(pub), { pub, numbers });
    }
  }
  return [...works.values()];
}

/** Larger numbers than the works that are left and this many deleted ones must be pages. */
const mostDeleted = 20;

/**
 * Works are numbered again when a citation is deleted. Until the program writes them, Word shows the old numbers. This
 * finds the old number of each work and returns a citation of all works in this order. If it is printed before all
 * others, these get their old numbers.
 */
export function citeInOldOrder(document: readonly ClusterForCsl[], shown: Shown): ClusterForCsl {
  const works = findCandidates(document, shown);
  // The fewer numbers a work can have, the surer it is. If "[2]" cites the second work of "[3, 2], [2]", the first one has
  // the number 3.
  works.sort((a, b) => a.numbers.length - b.numbers.length);
  const order: DocPub[] = [];
  for (const { pub, numbers } of works) {
    const free = numbers.find((one) => !order[one - 1] && one <= works.length + mostDeleted);
    if (free) order[free - 1] = pub;
  }
  // Works that find no number here get one that stands in no text.
  const pubs = Array.from(
    { length: works.length + mostDeleted },
    (_, i): DocPub => order[i] ?? { _id: `deleted ${i}`, title: 'Deleted', pubtype: 'RF_BOOK' },
  );
  return { id: 'old order', note_index: 0, pubs };
}
