/** What counts as part of a word, in every script. */
const wordCharacter = /[\p{L}\p{M}\p{N}_]/u;

/** A text from its first word to its last, with a period or parenthesis that closes it. */
export function trimMarks(text: string): string {
  const characters = Array.from(text);
  const first = characters.findIndex((character) => wordCharacter.test(character));
  const last = characters.findLastIndex(
    (character) => character === '.' || character === ')' || wordCharacter.test(character),
  );
  return first < 0 ? '' : characters.slice(first, last + 1).join('');
}

export const hasWord = (text: string): boolean => wordCharacter.test(text);

export const bareWord = (text: string): string => text.replace(/[^\p{L}\p{M}\p{N}_]/gu, '');

/** A text without all up to the last match of an expression. */
const dropUpTo = (text: string, expression: RegExp): string => {
  const last = [...text.matchAll(expression)].at(-1);
  return last ? text.slice(last.index + last[0].length) : text;
};

/** What a journal's name carries along: marks at its ends, the press, an address, authors before it. */
export function cleanJournal(text: string): string {
  let journal = trimMarks(text.replace(/^source:\s*/i, '').replace(/\($/, ''));
  const periods = journal.split('.').length - 1;
  const isAbbreviated = periods > 1 && periods > journal.split(' ').length / 2;
  if (journal.endsWith('.') && !isAbbreviated) journal = journal.slice(0, -1);
  journal = journal
    .replace(/,$/, '')
    .replace(/[|[].*$/s, '')
    .trim();
  journal = dropUpTo(journal, /university press /gi);
  journal = journal.replace(/(?:h?t?t?p?:?\/{0,2})www\S+/i, '').trim();
  return trimMarks(dropUpTo(journal, / et\.? al[. ]*/gi).trim());
}
