import type { WordText } from '../../csl/main/convertCslOutput';

/*
 * Citations are texts, and users write into them: "(Smith 2020, but see my appendix)". While the program knows what it has
 * written, all else is theirs. After a document was opened it has to tell from the words.
 */

const tokensOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];

/** Single letters tell names and years apart, and come and go with other citations. So do numbers. */
const isWord = (token: string) => /^[\p{L}\p{M}]{2,}$/u.test(token);

const joinWords = (tokens: readonly string[]) => tokens.filter(isWord).join(' ');

/** What the program could print in a document: all that its style, its language and its references hold. */
export interface Printable {
  words: ReadonlySet<string>;
  /** The words of each citation, for one that has taken another one's place. */
  citations: ReadonlySet<string>;
}

/** `sources` are the style and the texts of its language, in any form. */
export function collectPrintable(
  citations: readonly string[],
  bibliography: readonly string[],
  ...sources: readonly unknown[]
): Printable {
  const texts = [...citations, ...bibliography, JSON.stringify(sources)];
  return {
    words: new Set(texts.flatMap(tokensOf)),
    citations: new Set(citations.map((text) => joinWords(tokensOf(text)))),
  };
}

/** Whether the one list holds the other, in its order. */
function contains(all: readonly string[], part: readonly string[]): boolean {
  let found = 0;
  for (const one of all) if (one === part[found]) found++;
  return found === part.length;
}

/**
 * Whether a user has written into a citation that would read `own` by what its field holds. Where it differs, it may also
 * be out of date: citations before it were deleted or moved, so that it names another number, or "ibid.".
 */
export function hasTypedWords(shown: string, own: string, printable: Printable): boolean {
  const [seen, expected] = [tokensOf(shown), tokensOf(own)];
  const added = seen.filter((token) => !expected.includes(token));
  const words = added.filter(isWord);
  if (words.some((word) => !printable.words.has(word))) return true;
  if (words.length > 0 && printable.citations.has(joinWords(seen))) return false;
  // A number behind a name is a page that somebody has typed. Among numbers alone it is the program's.
  const isPlace = added.some((token) => /^\p{N}+$/u.test(token)) && expected.some(isWord);
  return (words.length > 0 || isPlace) && contains(seen, expected);
}

/** The user's text in the place of the program's, which keeps its styles where the two are the same. */
export function keepTypedWords(shown: string, { string: own, styles }: WordText): WordText {
  const longest = Math.min(own.length, shown.length);
  let start = 0;
  while (start < longest && own[start] === shown[start]) start++;
  let end = 0;
  while (end < longest - start && own.at(-1 - end) === shown.at(-1 - end)) end++;
  const styleEntry = styles.styleEntry.flatMap(({ style, offsets }) => {
    const places = offsets.split(',').map(Number);
    const isBefore = places.every((place) => place <= start);
    if (!isBefore && places.some((place) => place < own.length - end)) return [];
    const moved = places.map((place) => (isBefore ? place : place + shown.length - own.length));
    return [{ style, offsets: moved.join(',') }];
  });
  return { string: shown, styles: { styleEntry } };
}
