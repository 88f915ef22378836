import type { CiteOptions } from '@reflorium/shared';
import type { WordText } from '../../../csl/main/convertCslOutput';
import { isYear, workMark } from './alignWords';
import { wordsOf } from './citationText';
import { hasNumbersOf, isOfNumbers } from './oldNumbers';
import type { Unread } from './printAsWritten';
import { findSurroundings } from './surroundings';
import { findCore, optionsOf, readText, takeOldNumbers } from './typedOptions';
import { getPrintedOrder, getPrintedText } from './wordFields';

/**
 * Whether the text has numbers although the document's style prints names, or the other way round. Such a citation was
 * copied from another document. `bare` is what the program prints without options.
 */
function isOfOtherStyle({ pubs, text }: Unread, { string: bare }: WordText): boolean {
  const inText = wordsOf(text);
  if (isOfNumbers(bare)) {
    const names = pubs.flatMap(({ author = [] }) => author.flatMap(({ last = '' }) => wordsOf(last)));
    return !hasNumbersOf(bare, text) && inText.some((word) => isYear(word) || names.includes(word));
  }
  const stored = getPrintedText(pubs);
  const isOfOther = /\[[^\]]*\p{N}/u.test(text) || (stored !== undefined && isOfNumbers(stored));
  return isOfOther && !wordsOf(bare).some((word) => inText.includes(word));
}

/** Whether only one of the texts has its numbers in square brackets, as when "[1]" is copied to "(1,2)". */
export const hasOtherBrackets = ({ text }: Unread, { string: bare }: WordText) =>
  isOfNumbers(bare) && /\[[^\]]*\p{N}/u.test(text) !== bare.includes('[');

/**
 * Reads the options of a citation that the program prints differently today: because it was copied from a document in
 * another style, or because a short note becomes a full one when the note before it is deleted. Treats the whole citation
 * as one work, so that added text goes to its first and last work. Returns undefined for other citations.
 */
export function readOutdated(one: Unread, printed: WordText, bare: WordText): CiteOptions[] | undefined {
  const isForeign = isOfOtherStyle(one, bare);
  const stored = getPrintedText(one.pubs) ?? '';
  const earlier = isForeign ? takeOldNumbers(stored, one.text, true) : stored;
  // Mere numbers may be those of other works.
  const isKnown = (isForeign || /\p{L}{2}/u.test(earlier)) && findCore(one.text, earlier) >= 0;
  // Without an earlier text, typed words can't be told from it.
  if (!isKnown) return isForeign ? optionsOf(one.pubs) : undefined;
  // A full note also contains the words of the short one.
  if (printed.string.length >= earlier.length && findCore(one.text, printed.string) >= 0) return undefined;
  const [{ before, after = '' } = {}] = findSurroundings(workMark + earlier, one.text);
  const options = optionsOf(one.pubs);
  const inOrder = getPrintedOrder(one.pubs).map((i) => options[i]!);
  if (before) inOrder[0]!.prefix = before;
  const last = inOrder.at(-1)!;
  const hasMore = Boolean(last.locator || last.suffix);
  Object.assign(last, hasMore ? { suffix: (last.suffix ?? '') + after } : readText(last, after));
  return options;
}
