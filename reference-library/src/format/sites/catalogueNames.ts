import type { AuthorName } from '@reflorium/shared';

const lifeYears = /(?<!\d)\d{4}-(?:\d{4})?/g;

/** "Smith, John, MD" and "Smith, John (Liège)", family names first. A name without a comma is a family name. */
export function parseCatalogueNames(texts: readonly string[]): AuthorName[] {
  return texts.flatMap((text) => {
    const [last, first] = text
      .replace(lifeYears, '')
      .replace(/[+*[(\d].*/s, '')
      .replace(/,? ?\b(?:MD|PhD|MSc)\b/g, '')
      .split(',')
      .map((piece) => piece.trim());
    return last ? { last, ...(first && { first }) } : [];
  });
}
