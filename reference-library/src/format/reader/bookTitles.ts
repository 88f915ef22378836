import type { Pub } from '@reflorium/shared';

const editions = [
  /,\s*(\d+(?:st|nd|rd|th)|rev\.?) ed\.?$/i,
  /\s*\((\d+(?:st|nd|rd|th)|first|second|third|fourth|fifth|sixth|seventh|eighth|ninth|tenth) edition\)$/i,
];

type Titled = Pick<Pub, 'booktitle' | 'chapter' | 'edition' | 'pubtype' | 'title'>;

/** "Handbook of emotions, 3rd ed." and "Handbook of Cells (Second Edition)" name a book with its edition. */
function takeEdition(record: Titled): void {
  const field = record.pubtype === 'RF_BOOK' ? 'title' : 'booktitle';
  const found = editions.map((edition) => edition.exec(record[field] ?? '')).find(Boolean);
  if (!found) return;
  record[field] = record[field]!.slice(0, found.index);
  record.edition ||= found[1];
}

/** "Chapter 3 - Cells" is the third chapter. */
function takeChapter(record: Titled): void {
  const [start, chapter] =
    /^Chapter (\d{1,3}|[IVXLC]+)(?:\s+[-–—]\s+|:\s+)(?=\S)/i.exec(record.title ?? '') ?? [];
  if (!start || record.pubtype !== 'RF_BOOK_CHAPTER') return;
  record.title = record.title!.slice(start.length);
  record.chapter ||= chapter;
}

/** Takes out of titles what databases and publishers put into them. */
export function tidyBookTitles(record: Titled): void {
  takeEdition(record);
  takeChapter(record);
}
