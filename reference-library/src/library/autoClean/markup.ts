import type { Pub } from '@reflorium/shared';
import { stripHtml } from '../../runtime/strings';

const titleTags = { exclude: ['i', 'b', 'sup', 'sub'] };

/** Takes out tags until none is left: what stood around one can form another. Such texts are made to trick. */
export function stripMarkup(text: string, options?: typeof titleTags): string {
  let stripped = stripHtml(text, options);
  for (let round = 0; stripped !== text; round++) {
    text = round < 5 ? stripped : stripped.replaceAll('<', '');
    stripped = stripHtml(text, options);
  }
  return stripped.trim();
}

/** Every run of white space as one blank. Single blanks, nearly all there are, are not touched. */
const oneLine = (text: string) => text.replace(/[^\S ]\s*| \s+/g, ' ');

/** Tags that end a line or block part words: "One<br>Two", "<jats:title>Abstract</jats:title><jats:p>We found". */
const partWords = (text: string) =>
  text.replace(/(?<!<)<(?=\/?(?:jats:)?(?:br|p|div|li|h[1-6]|t[dhr]|title|sec)\b[^<>]*>)/gi, ' <');

/** How the texts that may hold markup are cleaned. Each result stays as it is when it is cleaned again. */
const cleaners = {
  // A full stop goes, an ellipsis stays.
  title: (text) =>
    oneLine(
      stripMarkup(partWords(text), titleTags)
        .replace(/(?<!\.)\.$/, '')
        .trimEnd(),
    ),
  booktitle: (text) => oneLine(stripMarkup(partWords(text), titleTags)),
  abstract: (text) =>
    oneLine(
      stripMarkup(partWords(text))
        .replace(/\\{10,}/g, '')
        .trim(),
    ),
  publisher: (text) => stripMarkup(text),
} satisfies Partial<Record<keyof Pub, (text: string) => string>>;

const fields = Object.keys(cleaners) as (keyof typeof cleaners)[];

export function cleanMarkup(pub: Pub): void {
  for (const field of fields) if (pub[field]) pub[field] = cleaners[field](pub[field]);
}
