import type { Pub } from '@reflorium/shared';
import { stripHtml } from '../../runtime/strings';

const titleTags = { exclude: ['i', 'b', 'sup', 'sub'] };

/** Every run of white space as one blank. Single blanks, nearly all there are, are not touched. */
const oneLine = (text: string) => text.replace(/[^\S ]\s*| \s+/g, ' ');

/** Tags that end a line or block part words: "One<br>Two", "<jats:title>Abstract</jats:title><jats:p>We found". */
const partWords = (text: string) =>
  text.replace(/(?<!<)<(?=\/?(?:jats:)?(?:br|p|div|li|h[1-6]|t[dhr]|title|sec)\b[^<>]*>)/gi, ' <');

/** Takes out tags until none is left: what stood around one can form another. Such texts are made to trick. */
export function stripMarkup(text: string, options?: typeof titleTags): string {
  if (!text.includes('<')) return text.trim();
  let before = partWords(text);
  let stripped = stripHtml(before, options);
  for (let round = 0; stripped !== before; round++) {
    before = round < 5 ? stripped : stripped.replaceAll('<', '');
    stripped = stripHtml(before, options);
  }
  return oneLine(stripped).trim();
}

/** How the texts that may hold markup are cleaned. But for several full stops, each result stays when it is cleaned again. */
const cleaners = {
  // One full stop goes, of an ellipsis too: other clients hash the title so.
  title: (text) => oneLine(stripMarkup(text, titleTags).replace(/\.$/, '').trimEnd()),
  booktitle: (text) => oneLine(stripMarkup(text, titleTags)),
  abstract: (text) =>
    oneLine(
      stripMarkup(text)
        .replace(/\\{10,}/g, '')
        .trim(),
    ),
  publisher: (text) => stripMarkup(text),
} satisfies Partial<Record<keyof Pub, (text: string) => string>>;

const fields = Object.keys(cleaners) as (keyof typeof cleaners)[];

export function cleanMarkup(pub: Pub): void {
  for (const field of fields) if (pub[field]) pub[field] = cleaners[field](pub[field]);
}
