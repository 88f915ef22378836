import { compareTyped, isNumber, isWord, isWritten, isYear } from './compareTokens';
import { findAddress, type Remark } from './remarks';
import { joinTokens, type Token, textsOf } from './styledPieces';

/**
 * The program prints the page that a user has put into the dialog, and he may correct that in the text: "p. 45" is "pp. 45–46" or
 * "Table 2" then. These are his words too. They stand wherever the program would print "45", and nowhere else.
 */
export interface PageEdit {
  /** The number with which the printed page begins. */
  printed: string;
  number: string;
  /** Where it stands in the text that the user sees. */
  typed: number;
  /** "Table ", unless the user has left the program's. */
  label?: string;
  /** He has put a label where the style had none. */
  isAdded: boolean;
}

interface PagePlace {
  /** Where "p. 45" begins, and where its number. */
  label: number;
  start: number;
  end: number;
}

/** "45", "45–46", "45f.", "45n3", "45 and 47" */
const pageNumber =
  /^\p{N}+(?:\s?[–-]\s?\p{N}+)?(?:\s?ff?\b\.?|\s?nn?\.?\s?\p{N}+|\p{Ll}(?!\p{L}))?(?:\s(?:and|und|&)\s\p{N}+(?:[–-]\p{N}+)?)?/u;
const pageLabel = /^(?:pp?|S)\.\s?$/;

/** Finds the last number of a work, unless that is its year, or the only thing that stands there. */
function findPage(work: readonly Token[]): PagePlace | undefined {
  const texts = textsOf(work.slice(0, findAddress(work)));
  const last = texts.findLastIndex(isNumber);
  const start = /^[–-]$/.test(texts[last - 1] ?? '') && isNumber(texts[last - 2]) ? last - 2 : last;
  const before = texts.slice(0, Math.max(start, 0));
  if (!before.some((one) => isNumber(one) || isWord(one)) || isYear(texts[start]!)) return undefined;
  const word = before.findLastIndex((one) => one.trim());
  return { label: /^(?:\p{Ll}+|S)\.$/u.test(before[word]!) ? word : start, start, end: last + 1 };
}

/** Takes what a user has made of the printed page out of a work, so that it reads as if he had left that. */
export function takePageEdit(
  old: readonly Token[],
  typed: readonly Token[],
): { typed: readonly Token[]; edit?: PageEdit } {
  const page = findPage(old);
  const { places } = compareTyped(textsOf(old), textsOf(typed));
  // Who has cut "Smith, “Work,” Zyx 7 (2020): 34." to "Smith, “Work,” 45." has corrected no page.
  const isCut = places[old.slice(0, page?.label).findLastIndex(({ text }) => isWritten(text))] === undefined;
  if (!page || isCut) return { typed };
  // "5" for "1–19"
  const before = places[page.start - 1];
  const at = places[page.start] ?? (before === undefined ? -1 : before + 1);
  if (!isNumber(typed[at]?.text)) return { typed };
  const number = pageNumber.exec(joinTokens(typed.slice(at)))?.[0] ?? '';
  const isSame = number === joinTokens(old.slice(page.start, page.end));
  const hasLabel = page.label < page.start && places[page.label] !== undefined;
  // "S. " for "p. ", or before a page that has no such word
  const sign = places[old.slice(0, page.label).findLastIndex(({ text }) => text.trim())] ?? at;
  const label = hasLabel
    ? ''
    : (/^\s?(\p{L}+\.?\s?)$/u.exec(joinTokens(typed.slice(sign + 1, at)))?.[1] ?? '');
  if (isSame && !label) return { typed };
  const measure = (tokens: readonly Token[], length: number) =>
    tokens.findIndex((_, i) => joinTokens(tokens.slice(0, i + 1)).length >= length) + 1;
  const from = at - (label ? measure(typed.slice(0, at).reverse(), label.length) : 0);
  const to = at + measure(typed.slice(at), number.length);
  const own = old.slice(label ? page.label : page.start, page.end);
  return {
    typed: [
      ...typed.slice(0, from),
      ...own.map((one) => ({ ...one, at: typed[at]!.at })),
      ...typed.slice(to),
    ],
    edit: {
      printed: old[page.start]!.text,
      number,
      label: label || undefined,
      isAdded: page.label === page.start,
      typed: typed[at]!.at,
    },
  };
}

/**
 * A full note says the pages of an article too, of which other forms print none. What a user has made of these stands behind the
 * work there.
 */
export const toPageRemark = (work: readonly Token[], { number, label = '', typed }: PageEdit): Remark[] =>
  findPage(work) ? [] : [{ text: `, ${label}${number}`, typed, meaning: number }];

/** Brings what the user has made of a page into the work as it is printed now. */
export function setPageEdit(
  work: readonly Token[],
  { printed, number, label = '', isAdded }: PageEdit,
): readonly Token[] {
  const page = findPage(work);
  if (!page || work[page.start]!.text !== printed) return work;
  // "p. " only stands where styles have such words.
  const hasLabel = isAdded || page.label < page.start || !pageLabel.test(label);
  return [
    ...work.slice(0, label ? page.label : page.start),
    ...(label && hasLabel ? [{ text: label, at: work[page.label]!.at }] : []),
    { text: number, at: work[page.start]!.at },
    ...work.slice(page.end),
  ];
}
