import { compareTyped, isNumber, isWord, isWritten, splitText } from './compareTokens';
import { joinTokens, type Piece, type Token, textsOf } from './styledPieces';

/** Something that stands behind a work, with its sign: ", 45", " (my emphasis)". */
export interface Remark {
  text: string;
  /** Where it stands in the text that the user sees. */
  typed: number;
  /** The same for ", pp. 45-46" and ", 45–46", and for "ch. 3" and "chapter 3". */
  meaning: string;
}

/** ", 45, my note" is two remarks. A bracket that was opened before them ends one. */
export function toRemarks(tokens: readonly Token[]): Remark[] {
  let at = tokens[0]?.at ?? 0;
  const parts =
    joinTokens(tokens).match(/\s?\([^()]*\)?(?:(?!\s\()[^,;:()])*|[^(](?:(?!\s\()[^,;:()])*/g) ?? [];
  return parts.map((text) => {
    at += text.length;
    const plain = text
      .toLowerCase()
      .replace(/(?<!\p{L})(\p{L})\1?\.? ?(?=\p{N})/gu, '')
      .replace(/(?<!\p{L})(\p{L}{2})\p{L}*\.? ?(?=\p{N})/gu, '$1 ');
    const words = splitText(plain).filter(isWritten).join(' ');
    return { text, typed: at - text.length, meaning: words || text };
  });
}

/** "see above", but neither "45" nor "chap. 3". */
export const isInWords = ({ text }: Remark): boolean =>
  /\p{N}/u.test(text) ? (text.match(/\p{L}{3,}/gu) ?? []).length > 1 : /\p{L}/u.test(text);

/** "45", "45–46", "45 ff." */
export const isPage = ({ meaning }: Remark): boolean => /^\p{N}+(?: \p{N}+)*(?: ?ff?\.?)?$/u.test(meaning);

/** Takes each of these signs out once. */
function without(tokens: readonly Token[], signs: readonly Token[]): Token[] {
  const left = [...tokens];
  for (const { text } of signs) {
    const at = left.findIndex((token) => token.text === text);
    if (at >= 0) left.splice(at, 1);
  }
  return left;
}

export interface TypedWork {
  /** Before its first word: "see ". */
  head: Token[];
  /** The work with what was changed amid its words. */
  core: Token[];
  /** Behind its last word. */
  remarks: Remark[];
  /** "[see 3]" of "[3], [4]" */
  isHeadInBrackets?: boolean;
  /** Where the brackets of the work close in the text that the user sees, if he has typed within them: "[3, p. 5]" of "[3], [4]" */
  closing?: number;
  /** A page stands before the address of a work, unless the user has put it behind. */
  isBehindAddress?: boolean;
}

/** „Work“ ends with the mark with which “Work” begins, and an apostrophe stands before letters. */
const isEnd = (text: string, next = '', opening = ''): boolean =>
  /^[)\]”]$/.test(text) || (text === '“' && opening === '„') || (text === '’' && !isWord(next));

/** Leaves out brackets and quotation marks of which the other half stands elsewhere: ", 45) shows", ",” 45" */
function dropHalves(tokens: readonly Token[]): Token[] {
  const open: Token[] = [];
  const halves = tokens.filter((token, i) => {
    if (isEnd(token.text, tokens[i + 1]?.text, open.at(-1)?.text)) return !open.pop();
    if (/^[([„“‘]$/.test(token.text)) open.push(token);
    return false;
  });
  const dropped = new Set([...halves, ...open]);
  return tokens.filter((token) => !dropped.has(token));
}

/** Where a bracket closes that was opened before these. */
export function findEnd(tokens: readonly Token[]): number {
  let depth = 1;
  return tokens.findIndex(({ text }) => {
    if (/^[([]$/.test(text)) depth++;
    else if (/^[)\]]$/.test(text)) depth--;
    return depth === 0;
  });
}

/** Where ", https://doi.org/10.1000/1" or " <www.oak.org>" begins, if a work ends with an address. */
export function findAddress(work: readonly Token[]): number | undefined {
  const at = work.findIndex(({ text }) => /^(?:https?|www|doi)$/i.test(text)) - 2;
  return at >= 0 && /^(?:[,.;]\s|\s<)$/.test(joinTokens(work.slice(at, at + 2))) ? at : undefined;
}

/** These are no names, and begin small within a sentence. */
export const openingWord =
  /^(?:see|cf|compare|vgl|siehe|zit|zitiert|quoted|cited|following|adapted|for|as|but|also|contra|pace|e\.)$/i;

/** The comma of a page that was taken away, and "op. cit." for a title that comes back. */
const forGone = /^[\s,:;]*(?:(?:op|loc)\. ?cit\.?|a\. ?a\. ?O\.?)?$/i;

/** Parts what a user has made of the work `old`. If that is written anew, its own words are the core. */
export function readTyped(old: readonly Token[], typed: readonly Token[], isAnew: boolean): TypedWork {
  if (typed.length === 0) return { head: [], core: isAnew ? [...old] : [], remarks: [] };
  const [address, typedAddress] = [old, typed].map(findAddress);
  if (address !== undefined && typedAddress !== undefined) {
    const typedEnd = typed.slice(typedAddress);
    if (joinTokens(typedEnd) === joinTokens(old.slice(address))) {
      const before = readTyped(old.slice(0, address), typed.slice(0, typedAddress), isAnew);
      return { ...before, core: [...before.core, ...typedEnd] };
    }
  }
  const words = [...old.keys()].filter((i) => isWritten(old[i]!.text));
  const { places } = compareTyped(textsOf(old), textsOf(typed));
  const [first = 0, last = old.length - 1] = [words[0], words.at(-1)];
  // When its own words come back, what stands before and behind those that are left was added.
  const left = isAnew ? words.filter((i) => places[i] !== undefined) : [];
  const [firstLeft, lastLeft] = [left[0] ?? first, left.at(-1) ?? last];
  // Without that word all belongs to the core.
  const start = places[firstLeft] ?? 0;
  const end = places[lastLeft] ?? typed.length - 1;
  const leading = places[firstLeft] === undefined ? [] : old.slice(0, first);
  const trailing = places[lastLeft] === undefined ? [] : old.slice(last + 1);
  const behind = typed.slice(end + 1);
  const [head, tail] = [without(typed.slice(0, start), leading), without(behind, trailing)].map((one) =>
    isAnew ? dropHalves(one) : one,
  ) as [Token[], Token[]];
  const signsLeft = trailing.filter(({ text }) => behind.some((one) => one.text === text));
  // "Ibid., 45" has the stop of "Ibid.", and "Smith, Work. 45" that of the note.
  const isPage = /^\.\s*(?:\p{L}{1,2}\. ?)?\p{N}/u.test(joinTokens(tail));
  if (isPage && !abbreviation.test(old[last]?.text ?? '')) tail[0] = { ...tail[0]!, text: ',' };
  else if (isPage || /^\.\s*[,;(]/.test(joinTokens(tail))) tail.shift();
  const closing = trailing.some(({ text }) => /^[)\]]$/.test(text)) ? findEnd(behind) : -1;
  const isWithin = behind.slice(0, Math.max(closing, 0)).some(({ text }) => isWritten(text));
  // "J. Smith" for "John Smith", "WHO" for the whole name
  const isReplaced = isAnew && old.slice(0, firstLeft).some(({ text }) => isWritten(text));
  const name = head.findIndex(({ text }) => /^\p{Lu}/u.test(text) && !openingWord.test(text));
  return {
    head: isReplaced && name >= 0 ? head.slice(0, name) : head,
    core: isAnew ? [...old] : [...leading, ...typed.slice(start, end + 1), ...signsLeft],
    remarks: toRemarks(tail).filter(({ text }) => !isAnew || !forGone.test(text)),
    isBehindAddress: address !== undefined && typedAddress !== undefined,
    isHeadInBrackets: head.length > 0 && leading[0]?.text === '[' && typed[0]?.text === '[',
    closing: isWithin ? behind[closing]!.at : undefined,
  };
}

export type Form = 'number' | 'note' | 'names in brackets';

/** Leaves out of what was typed behind a work what the program says there by now. */
export function dropSaid(
  remarks: readonly Remark[],
  old: readonly Token[],
  now: readonly Token[],
  form: Form,
  isSameForm: boolean,
): Remark[] {
  const before = toRemarks(old).map(({ meaning }) => meaning);
  const said = toRemarks(now.slice(0, findAddress(now))).slice(-3);
  const news = new Set(said.flatMap(({ meaning }) => (before.includes(meaning) ? [] : meaning)));
  // Where no words are, all numbers are the document's. ", Work" may be the beginning of a title, but “Work” in its own marks is a part
  // of the book.
  const isSaid = (one: Remark) =>
    now.some(({ text }) => isWord(text)) &&
    (news.has(one.meaning) ||
      (isInWords(one) &&
        !/[“‘"]/.test(one.text) &&
        [...news].some((said) => said.startsWith(`${one.meaning} `))));
  const [last, lastNow] = [old, now].map((one) => one.findLast(({ text }) => isWritten(text))?.text);
  // "(Smith 45)" of a style without years would become "(Smith 2020 45)", and "Ibid. 45." would become "Smith, Work 45."
  const lacksSign =
    (form !== 'names in brackets' && !isSameForm) ||
    (isNumber(lastNow) && !isNumber(last)) ||
    (abbreviation.test(last ?? '') && !abbreviation.test(lastNow ?? ''));
  const isBare = ({ text }: Remark) => lacksSign && /^\s(?:\p{L}{1,2}\. ?)?\p{N}/u.test(text);
  // All styles that print "(Smith)" have "(Smith 45)", but "(Smith, p. 45)" of whoever types that.
  const isName = /^(?:\p{Lu}\P{N}*|al)$/u.test(lastNow ?? '');
  const isBehindName = form === 'names in brackets' && isName && (isNumber(last) || !isSameForm);
  const hasComma = ({ text }: Remark) => isBehindName && /^,\s\p{N}+(?!\p{L})/u.test(text);
  return remarks
    .filter((one) => !isSaid(one))
    .map((one) => (isBare(one) ? { ...one, text: `,${one.text}`, typed: one.typed - 1 } : one))
    .map((one) => (hasComma(one) ? { ...one, text: one.text.slice(1), typed: one.typed + 1 } : one));
}

export const isQuote = (token?: { text: string }): boolean => /^[”’]$/.test(token?.text ?? '');

/** Sets a comma or full stop behind a text, where styles want it so before the quotation mark at its end: "“Work,” 45". */
export function addSign(pieces: Piece[], sign: Piece, isBeforeQuote: boolean): void {
  const at = isBeforeQuote && isQuote(pieces.at(-1)) ? pieces.length - 1 : pieces.length;
  if (sign.text !== '.' || !/[.?!]$/.test(pieces[at - 1]?.text ?? '')) pieces.splice(at, 0, sign);
}

/** Abbreviations keep their stop when something follows: "Ibid., 45." */
export const abbreviation = /^(?:ib[ií]d|ebd|al|cit)$/i;

/** Sets remarks behind a text, which would end with `closing` without them. */
export function addRemarks(
  pieces: Piece[],
  remarks: readonly Remark[],
  isBeforeQuote: boolean,
  closing: readonly Piece[] = [],
): void {
  const isShort = remarks.length > 0 && abbreviation.test(pieces.at(-1)?.text ?? '');
  if (isShort) pieces.push(...closing.filter(({ text }) => text === '.'));
  for (const { text, typed } of remarks) {
    const sign = text.startsWith('.') || isQuote(pieces.at(-1)) ? (/^[.,]/.exec(text)?.[0] ?? '') : '';
    if (sign) addSign(pieces, { text: sign, typed }, isBeforeQuote);
    // A typed quotation ends with its mark, before which a full stop may come.
    const end = /[”’]?$/.exec(text)!.index;
    pieces.push({ text: text.slice(sign.length, end), typed: typed + sign.length });
    if (end < text.length) pieces.push({ text: text.slice(end), typed: typed + end });
  }
}
