const alphabet = 'abcdefghijklmnopqrstuvwxyz';

/** Stands for the unique part where there is to be none, until the dashes around the key are gone. */
export const noSuffix = '¶';

function* randomLetters(length: number): Generator<string, never> {
  for (;;) {
    yield Array.from({ length }, () => alphabet[Math.floor(Math.random() * alphabet.length)]).join('');
  }
}

function* numbers(length: number): Generator<string, never> {
  for (let number = 1; ; number++) yield String(number).padStart(length, '0');
}

/** aa, ab … az, ba … zz, aaa … */
function* letters(length: number): Generator<string, never> {
  let code = 'a'.repeat(Math.max(1, length));
  for (;;) {
    yield code;
    const stem = code.replace(/z+$/, '');
    const raised = stem && stem.slice(0, -1) + alphabet[alphabet.indexOf(stem.at(-1)!) + 1];
    code = (raised || 'a') + 'a'.repeat(code.length - stem.length);
  }
}

function* lettersAfterFirst(length: number): Generator<string, never> {
  const codes = letters(length);
  codes.next();
  return yield* codes;
}

/** Nothing as long as that is enough. */
const sufficient = (suffixes: (length: number) => Generator<string, never>) =>
  function* (length: number): Generator<string, never> {
    yield '';
    return yield* suffixes(length);
  };

/** The ways to tell keys apart: each gives one candidate after the other for the unique part, without an end. */
export const uniqueSuffixGenerators = {
  random: randomLetters,
  none: function* (length: number): Generator<string, never> {
    for (;;) yield noSuffix.repeat(length);
  },
  'sufficient-ordered-number': sufficient(numbers),
  'sufficient-random': sufficient(randomLetters),
  'ordered-a': letters,
  'sufficient-ordered-a': sufficient(letters),
  'sufficient-ordered-b': sufficient(lettersAfterFirst),
};

export type SuffixStrategy = keyof typeof uniqueSuffixGenerators;
