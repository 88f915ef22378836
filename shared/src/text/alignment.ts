/** What two sequences have in common. A pair with one side only is a token that the other sequence lacks. */
export interface AlignmentResult {
  /** From 0 to 1, where every token has its partner. */
  score: number;
  alignment: AlignedPair[];
}

export type AlignedPair = [first: string | undefined, second: string | undefined];

/** Which token a step towards the start leaves behind. */
const firstAlone = 0;
const secondAlone = 1;
const pair = 2;

/** A matrix of zeros, one byte a cell: it has as many cells as two texts have characters, multiplied. */
export const initialize = (rows: number, columns: number): Uint8Array[] =>
  Array.from({ length: rows }, () => new Uint8Array(columns));

/** The pairs from the end of both sequences to their start. */
export function backtracking(
  first: ArrayLike<string>,
  second: ArrayLike<string>,
  directions: readonly Uint8Array[],
): AlignedPair[] {
  const pairs: AlignedPair[] = [];
  let i = first.length;
  let j = second.length;
  while (i > 0 || j > 0) {
    const direction = i === 0 ? secondAlone : j === 0 ? firstAlone : directions[i]![j]!;
    pairs.push([
      direction === secondAlone ? undefined : first[--i],
      direction === firstAlone ? undefined : second[--j],
    ]);
  }
  return pairs;
}

const inLowerCase = (tokens: ArrayLike<string>) => Array.from(tokens, (token) => token.toLowerCase());

/**
 * Aligns two sequences by the fewest tokens without a partner. Only tokens that are equal but for their case are
 * partners.
 */
export function alignment(first: ArrayLike<string>, second: ArrayLike<string>): AlignmentResult {
  const a = inLowerCase(first);
  const b = inLowerCase(second);
  const directions = initialize(a.length + 1, b.length + 1);
  /** How many tokens stay alone up to each place of the second sequence, for this and the previous token of the first. */
  let distances = Int32Array.from({ length: b.length + 1 }, (_, place) => place);
  let before = new Int32Array(b.length + 1);
  for (let i = 1; i <= a.length; i++) {
    [before, distances] = [distances, before];
    distances[0] = i;
    const row = directions[i]!;
    for (let j = 1; j <= b.length; j++) {
      const withoutFirst = before[j]! + 1;
      const withoutSecond = distances[j - 1]! + 1;
      let best = withoutFirst;
      if (withoutSecond < best) {
        best = withoutSecond;
        row[j] = secondAlone;
      }
      if (a[i - 1] === b[j - 1] && before[j - 1]! < best) {
        best = before[j - 1]!;
        row[j] = pair;
      }
      distances[j] = best;
    }
  }
  const length = a.length + b.length;
  return {
    score: length === 0 ? 1 : 1 - distances[b.length]! / length,
    alignment: backtracking(first, second, directions).reverse(),
  };
}
