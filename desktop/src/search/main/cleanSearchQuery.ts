import { stopWords } from '@reflorium/shared';

const isPunctuation = (character: string | undefined) =>
  character !== undefined && !/[\p{L}\p{Nd}_]/u.test(character);

/** A word without the signs around it. A dollar sign before an amount belongs to it. */
function stripPunctuation(word: string): string {
  const characters = [...word];
  let start = 0;
  let end = characters.length;
  while (isPunctuation(characters[start]) && characters[start] !== '$') start++;
  while (end > start && isPunctuation(characters[end - 1])) end--;
  return characters.slice(start, end).join('');
}

/** The words of a query that say something about a reference. */
export const cleanSearchQuery = (query: string): string =>
  query
    .split(/\s+/)
    .map(stripPunctuation)
    .filter((word) => word && !stopWords().has(word.toLowerCase()))
    .join(' ');
