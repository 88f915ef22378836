import { degreeOf } from '../reader/degrees';

/** Kinds are names in a list, with capitals. Others write them with more or fewer dots and apostrophes. */
const genres: readonly (readonly [pattern: RegExp, genre: string])[] = [
  [/^ph\.?\s?d\.?\s+thesis$/i, 'PhD thesis'],
  [/^master['’]?s?['’]?\s+thesis$/i, 'Master’s thesis'],
  [/^bachelor['’]?s?['’]?\s+thesis$/i, 'Bachelor’s thesis'],
  [/^technical report$/i, 'Technical report'],
  [/^white paper$/i, 'White paper'],
];

/** What a thesis or report is, as a reference says it. */
export function writeGenre(source: string): string {
  const text = source.trim().replace(/,$/, '');
  const name = degreeOf(text) ?? text;
  return genres.find(([pattern]) => pattern.test(name.trim()))?.[1] ?? text;
}
