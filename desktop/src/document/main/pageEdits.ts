import { compareTyped, isNumber, isWord, isWritten, isYear } from './compareTokens';
import { findAddress, findEnd, type Remark } from './remarks';
import { joinTokens, type Piece, type Token, textsOf } from './styledPieces';

/**
 * The program prints the page that a user has put into the dialog, and he may correct that in the text: "p. 45" is "pp. 45–46" or
 * "Table 2, p. 45" then. These are his words too. They stand wherever the program would print "45", and nowhere else.
 */
export interface PageEdit {
  /** The number with which the printed page begins. */
  printed: string;
  number: string;
  /** "Table 2, " */
  lead: string;
  /** "pp. " or nothing, unless the user has left the program's "p. " */
  label?: string;
  /** He has put a label where the style had none. */
  isAdded: boolean;
  /** Where all that stands in the text that the user sees. */
  typed: number;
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
/** "p1785", or amid a word: "egusphere-2022" */
const beforePage = /(?<!\p{L})(?:pp?\.?|S\.)\s?$|[\p{L}\p{N}][-–]$/u;

/** "45", "45f", "45n3", but neither "17th" nor "3D" */
const isPageNumber = (text: string) => /^\p{N}+(?:\p{Ll}|ff|nn?\p{N}*)?$/u.test(text);

/** Finds the numbers of a work that may be pages, the last one first: not its year, nor the only thing that stands there. */
function findPages(work: readonly Token[]): PagePlace[] {
  const texts = textsOf(work.slice(0, findAddress(work)));
  const years = [...texts.keys()].filter(
    (i) => isYear(texts[i]!) && !beforePage.test(texts.slice(0, i).join('')),
  );
  // Titles hold years too. In full notes that of the work stands behind them, mostly as "(Oak, 2020)".
  const isFullNote = texts.some((text) => /^[“‘„«(]$/.test(text));
  const own = isFullNote ? (years.findLast((i) => texts[i + 1] === ')') ?? years.at(-1)) : years[0];
  const pages: PagePlace[] = [];
  for (let last = texts.findLastIndex(isPageNumber); last >= 0 && last > (own ?? -1); ) {
    const start = /^[–-]$/.test(texts[last - 1] ?? '') && isNumber(texts[last - 2]) ? last - 2 : last;
    const before = texts.slice(0, start);
    if (!before.some((one) => isNumber(one) || isWord(one))) break;
    // "Parties, 1946-2002"
    if (start < last && isYear(texts[start]!) && isYear(texts[last]!) && !beforePage.test(before.join(''))) {
      last = before.findLastIndex(isPageNumber);
      continue;
    }
    const word = before.findLastIndex((one) => one.trim());
    pages.push({ label: /^(?:\p{Ll}+|S)\.$/u.test(before[word]!) ? word : start, start, end: last + 1 });
    // "82:45" has the volume first.
    last = before.at(-1) === ':' ? -1 : before.findLastIndex(isPageNumber);
  }
  return pages;
}

export const findPage = (work: readonly Token[]): PagePlace | undefined => findPages(work)[0];

/** Takes what a user has made of the printed page out of a work, so that it reads as if he had left that. */
function takePageEdit(
  old: readonly Token[],
  typed: readonly Token[],
  page: PagePlace,
): { typed: readonly Token[]; edit?: PageEdit } {
  const { places } = compareTyped(textsOf(old), textsOf(typed));
  const words = [...old.slice(0, page.label).keys()].filter((i) => isWritten(old[i]!.text));
  const last = words.findLast((i) => places[i] !== undefined);
  const behind = last === undefined ? 0 : places[last]! + 1;
  let at = places[page.start] ?? typed.findIndex(({ text }, i) => i >= behind && isNumber(text));
  if (at < behind) return { typed };
  // "1980), " in "(Oak, 1968; repr. 1980), 45"
  const from = behind + findEnd(typed.slice(behind, at)) + 1;
  // "44–45" for "45"
  if (/^[–-]$/.test(typed[at - 1]?.text ?? '') && isNumber(typed[at - 2]?.text)) at -= 2;
  const number = pageNumber.exec(joinTokens(typed.slice(at)))![0];
  let to = at;
  while (joinTokens(typed.slice(at, to)).length < number.length) to++;

  const own = joinTokens(old.slice(page.label, page.start));
  // Who has taken away words before the page has put others in their place.
  const isCut = last !== words.at(-1);
  const between = joinTokens(typed.slice(from, at)).replace(/^[^\p{L}\p{N}§¶]+/u, '');
  const [, before = '', word = ''] = /^(.*[,;:]\s?)?(.*)$/su.exec(between)!;
  const isLeft = own !== '' && word.endsWith(` ${own}`);
  const lead = isCut ? '' : before + (isLeft ? word.slice(0, -own.length) : '');
  const hasOwnLabel = !isLeft && word !== own && (!isCut || pageLabel.test(word));
  const isSame = number === joinTokens(old.slice(page.start, page.end));
  if (isSame && !lead && !hasOwnLabel) return { typed };
  const length = isCut ? (pageLabel.test(word) ? word.length : 0) : between.length;
  let start = at;
  while (joinTokens(typed.slice(start, at)).length < length) start--;
  return {
    typed: [
      ...typed.slice(0, start),
      ...old.slice(page.label, page.end).map((one) => ({ ...one, at: typed[at]!.at })),
      ...typed.slice(to),
    ],
    edit: {
      printed: old[page.start]!.text,
      number,
      lead,
      label: hasOwnLabel ? word : undefined,
      isAdded: !own && !isCut,
      typed: typed[start]!.at,
    },
  };
}

/** The same for all that the dialog may have put there: "p. 45, table 2" */
export function takePageEdits(
  old: readonly Token[],
  typed: readonly Token[],
): { typed: readonly Token[]; edits: readonly PageEdit[] } {
  const edits: PageEdit[] = [];
  let rest = typed;
  for (const page of findPages(old).reverse()) {
    const taken = takePageEdit(old, rest, page);
    rest = taken.typed;
    if (taken.edit) edits.push(taken.edit);
  }
  return { typed: rest, edits };
}

/** The page of a work as it is printed now, if that is the one that was corrected. */
const findPrinted = (work: readonly Token[], { printed }: PageEdit): PagePlace | undefined =>
  findPages(work).find(({ start }) => work[start]!.text === printed);

/**
 * What stands behind the work where the program prints no such page any more. A full note says the pages of an article, of which
 * other forms print none, so what a user has made of these stays.
 */
export function toPageRemark(work: readonly Token[], edit: PageEdit, isFromNote: boolean): Remark[] {
  const { printed, lead, label = '', number, typed } = edit;
  if (findPrinted(work, edit)) return [];
  const isOwn = isFromNote && number !== printed && !findPage(work);
  const text = isOwn ? `${lead}${label}${number}` : lead.replace(/[\s,;:]+$/, '');
  return text ? [{ text: `, ${text}`, typed, meaning: text }] : [];
}

/** Brings what the user has made of a page into the work as it is printed now. */
export function setPageEdit(pieces: readonly Piece[], work: readonly Token[], edit: PageEdit): Piece[] {
  const { number, lead, label, isAdded, typed } = edit;
  const page = findPrinted(work, edit);
  if (!page) return [...pieces];
  const region = work.slice(page.label, page.end);
  const isOfPage = (piece: Piece) => 'own' in piece && region.some(({ at }) => at === piece.own.at);
  const start = pieces.findIndex(isOfPage);
  if (start < 0) return [...pieces];
  // "p. " only stands where styles have such words.
  const hasLabel = label && (isAdded || page.label < page.start || !pageLabel.test(label));
  const own = work.slice(page.label, page.start).map((one): Piece => ({ text: one.text, own: one }));
  return [
    ...pieces.slice(0, start),
    ...(lead ? [{ text: lead, typed }] : []),
    ...(label === undefined ? own : hasLabel ? [{ text: label, typed: typed + lead.length }] : []),
    { text: number, own: work[page.start]! },
    ...pieces.slice(start).filter((piece) => !isOfPage(piece)),
  ];
}
