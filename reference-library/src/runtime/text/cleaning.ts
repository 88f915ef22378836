type Text = string | null | undefined;

const quotesAndPunctuation = new Set('‘’‛“”„‟¨"\'`-()[]{}.,;:?!');

export const strip = (text: string): string => text.trim();

export const splitWords = (text: string): string[] => text.split(/\s+/).filter(Boolean);

/** Runs of white space become one blank, and none stays at the ends. */
export const normalizeString = (text: Text): string => (text ? text.replace(/\s+/g, ' ').trim() : '');

/** Takes a run of quotation marks and punctuation off each end. */
export function removeQuotationMarksAndPunctation(text: Text): string {
  if (!text) return '';
  let start = 0;
  let end = text.length;
  while (start < end && quotesAndPunctuation.has(text[start]!)) start++;
  while (end > start && quotesAndPunctuation.has(text[end - 1]!)) end--;
  return text.slice(start, end);
}

/** Removes control characters, carriage returns among them; tabs and line feeds stay. */
export function replaceControlChars(text: string): string;
export function replaceControlChars(text: Text): Text;
export function replaceControlChars(text: Text): Text {
  return text?.replace(/[\0-\x08\x0b-\x1f]/g, '') ?? text;
}

/**
 * Composes letters with a combining diaeresis (U+0308), as some systems write "ü". Where no composed letter exists
 * the mark is removed.
 */
export function replaceU0308(text: string): string;
export function replaceU0308(text: Text): Text;
export function replaceU0308(text: Text): Text {
  if (!text?.includes('\u0308')) return text;
  return text
    .replace(/\P{M}\p{M}*\u0308\p{M}*/gu, (letter) => letter.normalize('NFC'))
    .replaceAll('\u0308', '');
}
