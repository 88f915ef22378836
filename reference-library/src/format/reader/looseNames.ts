import type { AuthorName } from '@reflorium/shared';
import { toString as writeNames } from '../../library/authors';
import { type NameListOptions, parseAuthorList } from '../../library/parseNames';

const lettersOf = (text: string) => text.replace(/[^\p{L}]/gu, '').length;

/** Reads names that only commas or semicolons part, in the first of the ways that keeps most of the text. */
export function readLooseNames(text: string, ways: readonly NameListOptions[]): AuthorName[] {
  let best: { names: AuthorName[]; letters: number } = { names: [], letters: -1 };
  for (const way of ways) {
    const names = parseAuthorList(text, way);
    const letters = lettersOf(writeNames(names, { output: 'full' }));
    if (letters > best.letters) best = { names, letters };
  }
  return best.names;
}
