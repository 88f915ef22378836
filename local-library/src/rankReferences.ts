import { makeHeading } from './heading';
import { HeadingIndex } from './headingIndex';

/** Made when somebody searches. */
const headings = new WeakMap<object, string>();

function headingOf(reference: object): string {
  const heading = headings.get(reference) ?? makeHeading(reference);
  headings.set(reference, heading);
  return heading;
}

/** How well each reference fits a search, by the rules of the library's own lists. The smallest number is the best. */
export function rankReferences(references: readonly object[], search: string): readonly number[] {
  const index = new HeadingIndex();
  for (const [place, reference] of references.entries()) index.set(place, headingOf(reference));
  return [...index.rank(search)];
}
