import { stripTags } from './tags';

type Text = string | null | undefined;

/** Every run of white space as one blank, and none at the ends. */
export const normalize = (text: Text): string => (text ?? '').replace(/\s+/g, ' ').trim();

/** Line ends as line feeds, and no other control characters but tabs. */
export const removeControlChars = (text: Text): string =>
  (text ?? '').replace(/\r\n?/g, '\n').replace(/[\0-\x08\x0b-\x1f\x7f]/g, '');

/** Text that is copied from a PDF has joined letters, and marks where a word may be broken. */
export const removePdfSigns = (text: string): string =>
  text.replace(/[\ufb00-\ufb06]/g, (letters) => letters.normalize('NFKC')).replace(/[\u00ad\u200b]/g, '');

const georgianCapitals = /[\u1c90-\u1cbf]/g;

/** Georgian has capitals, but texts are not written with them: its letters stay as they are. */
export const keepGeorgian = (text: string): string =>
  text.replace(georgianCapitals, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0xbc0));

/** The text in capitals. */
export const toCapitals = (text: string): string => keepGeorgian(text.toUpperCase());

export const capitalize = (text: string): string => toCapitals(text.charAt(0)) + text.slice(1);

/** Takes the characters for which the test holds off both ends of a text. */
export function trimCharacters(text: string, isTrimmed: (character: string) => boolean): string {
  let start = 0;
  let end = text.length;
  while (start < end && isTrimmed(text[start]!)) start++;
  while (end > start && isTrimmed(text[end - 1]!)) end--;
  return text.slice(start, end);
}

const quotesAndPunctuation = new Set('‘’‛“”„‟¨"\'`-()[]{}.,;:?!');
export const isPunctuation = (character: string) => quotesAndPunctuation.has(character);

/** Takes quotation marks and punctuation off both ends of a text, or out of all of it. */
export function removeQuotationMarksAndPunctation(text: Text, everywhere = false): string {
  if (!text) return '';
  if (everywhere) return text.replace(/[^\w\s]/g, (character) => (isPunctuation(character) ? '' : character));
  return trimCharacters(text, isPunctuation);
}

/** A text between a prefix and a suffix, all without punctuation. A suffix may begin with data of its own. */
export function removeSuffixAndPrefix(text: string, prefix?: string, suffix?: string): string {
  const bare = (part: string) => removeQuotationMarksAndPunctation(part, true);
  let rest = bare(text);
  if (prefix) rest = rest.replace(prefix, '');
  if (!suffix) return rest;
  const withoutData = (part: string) => part.replace(/data=[a-z0-9\s]*/gi, '');
  return withoutData(rest).replace(withoutData(bare(suffix)), '');
}

/** The text without its tags, but for those whose names begin with one of those in `exclude`. */
export function stripHtml(
  text: Text,
  options: { replacement?: string; exclude?: readonly string[] } = {},
): string {
  const { replacement, exclude = [] } = options;
  const keep = ({ name }: { name: string }) => exclude.some((kept) => name.startsWith(kept));
  return stripTags(text ?? '', { replacement, keep: exclude.length > 0 ? keep : undefined });
}

/** Whether an HTML text shows nothing. */
export const isOnlyWhitespace = (html: Text): boolean =>
  stripTags((html ?? '').replaceAll('&nbsp;', '')).trim() === '';

/** Whether every bracket is closed in its order. The pairs are written one after the other: "{}[]". */
export function validateBrackets(text: string, pairs = '{}'): boolean {
  const awaited: string[] = [];
  for (const character of text.split('')) {
    const place = pairs.indexOf(character);
    if (place < 0) continue;
    if (place % 2 === 0) awaited.push(pairs[place + 1]!);
    else if (awaited.pop() !== character) return false;
  }
  return awaited.length === 0;
}
