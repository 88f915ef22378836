/** Two sequences of letters or words side by side: "cat" and "at" are the pairs [c, undefined], [a, a] and [t, t]. */
export interface AlignmentResult {
  /** How similar the sequences are, from 0 to 1. At 1, each token has an equal one in the other sequence. */
  score: number;
  alignment: AlignedPair[];
}

/** Two equal letters or words ("tokens"), or one that only one of the sequences has. */
export type AlignedPair = [first: string | undefined, second: string | undefined];

/**
 * The last pair in the best alignment of the first `i` and `j` tokens: a token that only the first or only the second
 * sequence has, or two equal ones. The matrix `directions` has one of these values for each `i` and `j`.
 */
const onlyFirst = 0;
const onlySecond = 1;
const both = 2;

/** Returns a matrix of zeros. A cell takes only one byte, because long texts need millions of cells. */
export const initialize = (rows: number, columns: number): Uint8Array[] =>
  Array.from({ length: rows }, () => new Uint8Array(columns));

/** Follows the matrix from the end of both sequences to their start, and returns the pairs in this order. */
export function backtracking(
  first: ArrayLike<string>,
  second: ArrayLike<string>,
  directions: readonly Uint8Array[],
): AlignedPair[] {
  const pairs: AlignedPair[] = [];
  let i = first.length;
  let j = second.length;
  while (i > 0 || j > 0) {
    const direction = i === 0 ? onlySecond : j === 0 ? onlyFirst : directions[i]![j]!;
    pairs.push([
      direction === onlySecond ? undefined : first[--i],
      direction === onlyFirst ? undefined : second[--j],
    ]);
  }
  return pairs;
}

const inLowerCase = (tokens: ArrayLike<string>) => Array.from(tokens, (token) => token.toLowerCase());

/** Aligns two sequences so that as many tokens as possible are paired with an equal one. Their case doesn't matter. */
export function alignment(first: ArrayLike<string>, second: ArrayLike<string>): AlignmentResult {
  const a = inLowerCase(first);
  const b = inLowerCase(second);
  const directions = initialize(a.length + 1, b.length + 1);
  // `distances[j]` is the number of unpaired tokens in the best alignment of the first `i` and `j` tokens. `before` has
  // the numbers for `i - 1`.
  let distances = Int32Array.from({ length: b.length + 1 }, (_, j) => j);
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
        row[j] = onlySecond;
      }
      if (a[i - 1] === b[j - 1] && before[j - 1]! < best) {
        best = before[j - 1]!;
        row[j] = both;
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
