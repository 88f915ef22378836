import { findWords } from './alignWords';
import { conjunction, readPage } from './readPage';

/** Returns the places of brackets and quotation marks that have no counterpart in the text. */
function findUnpaired(text: string): ReadonlySet<number> {
  const unpaired = new Set<number>();
  // German quotation marks are „Wahl“ and »Wahl«.
  const quotes = [text.includes('„') ? '„“' : '“”', /^[^«]*».*«/s.test(text) ? '»«' : '«»'];
  for (const [open, close] of ['()', '[]', ...quotes]) {
    const opened: number[] = [];
    for (const [at, sign] of [...text].entries()) {
      if (sign === open) opened.push(at);
      else if (sign === close && opened.pop() === undefined) unpaired.add(at);
    }
    for (const at of opened) unpaired.add(at);
  }
  return unpaired;
}

/** Returns the brackets and quotation marks that have no counterpart in the text, such as the "]" of "], 45". */
export const unpairedIn = (text: string): string =>
  Array.from(findUnpaired(text), (at) => [...text][at]).join('');

export function dropUnpaired(text: string): string {
  const unpaired = findUnpaired(text);
  return [...text].filter((_, at) => !unpaired.has(at)).join('');
}

/** Whether the user has put the first name of a citation before its bracket: "Smith (2020)" for "(Smith, 2020)" */
export const isNameInFront = (printed = '', text = ''): boolean =>
  /^[([]/.test(printed) && /^[^([]+[([]/.test(text);

/**
 * Removes punctuation that belongs to the citation, such as the full stop of "Ibid., 45". Returns an empty string if
 * the text has no words, because punctuation alone is no addition.
 */
export const clean = (text: string): string =>
  findWords(text).length > 0
    ? dropUnpaired(text)
        .replace(/^\.(?=[^\s\p{L}])/u, '')
        .trimEnd()
    : '';

/** Matches "and" directly behind the first work or its page: " and, for the towns," */
const firstConjunction = RegExp(String.raw`^[\s,]*${conjunction}(?!\p{L})`, 'u');
/** Matches "and" before the second work if it follows other words: ", my emphasis and" */
const lastConjunction = RegExp(String.raw`(?<=[\p{L}\p{N}].*)\s${conjunction}$`, 'su');

/**
 * Splits the text between two works: at the comma directly before the second work if only its year is there, as in
 * "Smith 2019, my notes, 2020", at ";", else at the last ",", or after the page of the first work, or before the last "and". If it has none of these, as in "Smith 2020
 * quoted in Jones 2021", it belongs to the second work. What stands in brackets belongs to the first one, as in
 * "[1, p. 5; my emphasis], [2]".
 */
export function cutBetween(text: string, isYearNext: boolean): [after: string, before: string] {
  // Vancouver puts no blank behind its comma: "(1, my notes,2)", "(1,see, for example, 2)"
  const comma = text.search(isYearNext ? /,(?=\s*$)/ : /,(?=\p{L}|$)/u);
  if (comma >= 0) return [text.slice(0, comma), text.slice(comma)];
  const bracketEnd = /^(?:[^[\]]*\]|\s*\([^()]*\))/.exec(text)?.[0].length ?? 0;
  const rest = text.slice(bracketEnd);
  const words = rest.replace(/[\s,[]+$/, '');
  const pageEnd = words.length - (readPage(words)?.rest ?? words).length;
  // "Smith 2020 and, for the towns, Jones 2021"
  if (!rest.includes(';') && firstConjunction.test(rest.slice(pageEnd)))
    return [text.slice(0, bracketEnd + pageEnd), text.slice(bracketEnd + pageEnd)];
  const sign = Math.max(rest.lastIndexOf(';'), rest.includes(';') || bracketEnd ? -1 : rest.lastIndexOf(','));
  const cut = bracketEnd + Math.max(sign, pageEnd, words.search(lastConjunction));
  return [text.slice(0, cut), text.slice(cut)];
}

export const wordsOf = (text: string): string[] => findWords(text.toLowerCase()).map(({ word }) => word);
