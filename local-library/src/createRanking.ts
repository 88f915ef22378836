import { HeadingIndex } from './headingIndex';

/**
 * Gives, for a search, how well the references with these headings fit it, by the rules of the library's own lists. The
 * smallest number is the best.
 */
export function createRanking(headings: readonly string[]): (search: string) => ArrayLike<number> {
  const index = new HeadingIndex();
  for (const [place, heading] of headings.entries()) index.set(place, heading);
  return (search) => index.rank(search);
}
