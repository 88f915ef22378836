import { wordsOf } from './citationWords';
import { isWord } from './compareTokens';
import { type Token, toTokens } from './styledPieces';

interface Parts {
  works: Token[][];
  /** What stands before, between and behind the works. */
  around: Token[][];
}

/** Parts the works of a citation at ";". Brackets around all of them and the last full stop belong to none. */
function partWorks(text: string): Parts {
  const isInBrackets = /^[([]/.test(text);
  const closing = isInBrackets ? /^[)\].]$/ : /^\.$/;
  const start = isInBrackets ? 1 : 0;
  const { at = 0, text: last = '' } = toTokens(text).findLast((token) => !closing.test(token.text)) ?? {};
  const end = Math.max(start, at + last.length);
  let length = 0;
  const parts = [text.slice(0, start), ...text.slice(start, end).split(/(;\s*)/), text.slice(end)].map(
    (part) => {
      length += part.length;
      return toTokens(part, length - part.length);
    },
  );
  return { works: parts.filter((_, i) => i % 2 === 1), around: parts.filter((_, i) => i % 2 === 0) };
}

/** The names and years of a work, without "and" or "et al.". */
const namesOf = (work: readonly Token[]): string[] =>
  work.filter(({ text }) => /^[\p{Lu}\p{Lo}\p{N}]/u.test(text)).flatMap(({ text }) => wordsOf(text));

/** What a user has typed between works, such as "; see also my appendix", is none of `works` and stays where it is. */
function keepWorks({ works, around }: Parts, names: readonly string[][]): Parts {
  const kept: Parts = { works: [], around: [[]] };
  for (const [i, work] of works.entries()) {
    kept.around.at(-1)!.push(...around[i]!);
    const typed = namesOf(work);
    if (names[kept.works.length]?.some((name) => typed.includes(name))) {
      kept.works.push(work);
      kept.around.push([]);
    } else kept.around.at(-1)!.push(...work);
  }
  kept.around.at(-1)!.push(...around.at(-1)!);
  return kept;
}

/** A remark at the end may be on all works, and stays when the last one goes. A page is of that one. */
const hasRemark = (work: readonly Token[], typed: readonly Token[]): boolean =>
  typed.some(({ text }) => /^\p{L}{3}/u.test(text) && !work.some((token) => token.text === text));

/** The places of the works that are still cited, in the order in which they are cited today. */
function findOrder(works: readonly string[][], next: readonly string[][], keepsLast: boolean): number[] {
  const found = works.map((names, i) => {
    const shared = next.map((others) => names.filter((name) => others.includes(name)).length);
    const fits = shared.map((count, at) => count / (names.length + next[at]!.length));
    const fit = Math.max(...fits);
    const place = fits.indexOf(fit);
    return { i, fit, place: fit > 0 ? place : i, isWhole: shared[place] === names.length };
  });
  // "Ibid." may be any of them, and "Smith 2019, 2020" both.
  const missing = found.some(({ fit }) => fit > 0) ? works.length - next.length : 0;
  const gone = found
    .filter(({ isWhole }) => !isWhole)
    .sort((a, b) => a.fit - b.fit)
    .slice(0, Math.max(0, missing));
  const order = found.filter((one) => !gone.includes(one)).sort((a, b) => a.place - b.place);
  const last = gone.filter(({ i }) => keepsLast && i === works.length - 1);
  return [...order, ...last].map(({ i }) => i);
}

const putInOrder = ({ works, around }: Parts, order: readonly number[]): Token[] => [
  ...order.flatMap((i, at) => [...around[at]!, ...works[i]!]),
  ...around.at(-1)!,
];

/**
 * Two texts of a citation with their works in the order of today's text, and without those that are no longer cited: what a user
 * has typed at a work goes where that goes.
 */
export function alignWorks(base: string, shown: string, next: string): [base: Token[], shown: Token[]] {
  const old = partWorks(base);
  const names = old.works.map(namesOf);
  const typed = keepWorks(partWorks(shown), names);
  const isNamed = names.every((words) => words.some(isWord));
  if (!isNamed || typed.works.length !== names.length) return [toTokens(base), toTokens(shown)];
  const keepsLast = hasRemark(old.works.at(-1)!, typed.works.at(-1)!);
  const order = findOrder(names, partWorks(next).works.map(namesOf), keepsLast);
  return [putInOrder(old, order), putInOrder(typed, order)];
}
