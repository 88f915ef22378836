import { type SuffixStrategy, uniqueSuffixGenerators } from './suffixes';

export interface CitekeyOptions {
  /** Stands for a field that yields nothing. */
  fallback: string;
  /** What stands for white space. Nothing joins words in camel case. */
  replaceWhitespace: string;
  /** Between the names of exactly two authors, when it is not empty. */
  twoAuthorsDelimiter: string;
  authorsDelimiter: string;
  /** Where names are left out when there are too many, and what marks the place. */
  abbreviateAuthorsPosition: string;
  abbreviateAuthorsString: string;
  /** The same for words of titles. */
  abbreviateFieldsPosition: string;
  abbreviateFieldsString: string;
  deduplicateWith: SuffixStrategy;
  /** Keeps letters as they are instead of writing them in ASCII. */
  useUTF8: boolean;
}

const defaults: CitekeyOptions = {
  fallback: 'Unknown',
  replaceWhitespace: '-',
  twoAuthorsDelimiter: '',
  authorsDelimiter: '',
  abbreviateAuthorsPosition: 'end',
  abbreviateAuthorsString: '',
  abbreviateFieldsPosition: 'end',
  abbreviateFieldsString: '',
  deduplicateWith: 'random',
  useUTF8: false,
};

/** The options with the usual value for each that is missing or of another type. */
export function withCitekeyDefaults(options: Partial<CitekeyOptions> = {}): CitekeyOptions {
  const given = Object.entries(options).filter(
    ([name, value]) => typeof value === typeof defaults[name as keyof CitekeyOptions],
  );
  const all: CitekeyOptions = { ...defaults, ...Object.fromEntries(given) };
  const isKnown = Object.hasOwn(uniqueSuffixGenerators, all.deduplicateWith);
  return isKnown ? all : { ...all, deduplicateWith: defaults.deduplicateWith };
}

const inNames = ['twoAuthorsDelimiter', 'authorsDelimiter', 'abbreviateAuthorsString'] as const;

export function validateCitekeyPattern(pattern: string, options: CitekeyOptions): void {
  if (!pattern || !options.fallback) throw new Error('The pattern cannot be empty');
  const texts = [
    pattern,
    options.fallback,
    options.abbreviateFieldsString,
    ...inNames.map((name) => options[name]),
  ];
  if (texts.some((text) => /[?\\/]/.test(text))) {
    throw new Error('The pattern cannot contain ? or \\ or /');
  }
}
