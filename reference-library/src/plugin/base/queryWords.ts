import type { AuthorName } from '@reflorium/shared';

/** Left out of title queries and comparisons: they say nothing of a work. */
export const stopwords: readonly string[] =
  'about com for from how that the this was what when where will with und and www'.split(' ');

/** Quotation marks away, and every apostrophe the straight one: copies of a title differ in them. */
export const plainQuotes = (text: string): string =>
  text.replace(/[‘’‛]/g, "'").replace(/[“”„‟«»"]|(?<!\p{L})'|'(?!\p{L})/gu, ' ');

export const punctuationToBlanks = (text: string): string =>
  plainQuotes(text).replace(/[()\-.,:;{}?!/]/g, ' ');

export const isTitleWord = (word: string, stopwords: readonly string[]): boolean =>
  word.length >= 3 && !stopwords.includes(word.toLowerCase());

/** The words that a title is searched by, as they are and each in its wrapping. */
export function _prepareTitle(
  title: string | undefined,
  stopwords: readonly string[],
  prefix = '',
  suffix = '',
): [words: string[], wrapped: string[]] {
  const words = punctuationToBlanks((title ?? '').replace(/<[^\s<>]+>/g, ''))
    .split(/\s+/)
    .filter((word) => isTitleWord(word, stopwords));
  return [words, words.map((word) => prefix + word + suffix)];
}

/** The family names of the first two persons, each in its wrapping. */
export const _prepareAuthors = (
  authors: readonly AuthorName[] | undefined,
  prefix = '',
  suffix = '',
): string[] => (authors ?? []).flatMap(({ last }) => (last ? [prefix + last + suffix] : [])).slice(0, 2);
