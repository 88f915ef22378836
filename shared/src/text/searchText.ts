import { lazy } from './lazy';

const elasticStopWords = lazy(
  () =>
    new Set(
      (
        'a an and are as at be but by for if in into is it no not of on or such that the their then ' +
        'there these they this to was will with'
      ).split(' '),
    ),
);

/** The text without the words that the search service ignores, but for those to keep. Punctuation stays. */
export function filterElasticStopWords(text?: string | null, keep: readonly string[] = []): string {
  const isStopWord = (word: string) => elasticStopWords().has(word) && !keep.includes(word);
  return (text ?? '')
    .split(/([\s,!?:;.]+)/)
    .filter((piece) => !isStopWord(piece.toLowerCase()))
    .join('')
    .replace(/\s+/g, ' ')
    .trim();
}

/** Letters that hold an accent or two letters in themselves, where decomposing finds none. */
const nonLatinCharacterToLatinMapping = lazy(
  () =>
    new Map(
      Object.entries({
        Ł: 'L',
        ł: 'l',
        ı: 'i',
        Ø: 'O',
        ø: 'o',
        Æ: 'AE',
        æ: 'ae',
        ß: 'ss',
        ẞ: 'SS',
        Ð: 'D',
        Þ: 'TH',
        ð: 'd',
        þ: 'th',
      }),
    ),
);

export interface NormalizingOptions {
  /** Writes letters without their accents; true unless given. */
  removeLetterAccents?: boolean;
  /** Leaves only letters, numbers and single blanks; true unless given. */
  removeNonAlphaNumericCharacters?: boolean;
}

/** A text as it is searched for: letters without accents, and nothing but letters and numbers. */
export function normalizeAndStripOfNonAlphaNumericCharacters<T>(value: T, options?: NormalizingOptions): T;
export function normalizeAndStripOfNonAlphaNumericCharacters(
  value: unknown,
  { removeLetterAccents = true, removeNonAlphaNumericCharacters = true }: NormalizingOptions = {},
): unknown {
  if (typeof value !== 'string') return value;
  let text = value;
  if (removeLetterAccents) {
    const letters = nonLatinCharacterToLatinMapping();
    text = text
      .replace(/[^\0-\x7f]/g, (letter) => letters.get(letter) ?? letter)
      .normalize('NFKD')
      .replace(/\p{M}/gu, '');
  } else text = text.normalize('NFKC');
  if (removeNonAlphaNumericCharacters) text = text.replace(/(?:[^\p{L}\p{N}\p{Co}])+/gu, ' ');
  return text.trim();
}
