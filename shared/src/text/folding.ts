import letters from './data/folding.json';
import { lazy } from './lazy';

/** Every letter that has a plain form, and that form: "é" and "e", "Æ" and "AE". */
export const foldingTable = lazy<ReadonlyMap<string, string>>(
  () => new Map(Object.entries(letters).flatMap(([plain, keys]) => [...keys].map((key) => [key, plain]))),
);

/** The text with its letters in plain form. Entries of `extra` that are not empty go before the table's. */
export function replaceDiacritics(text: string, extra?: ReadonlyMap<string, string>): string {
  const table = foldingTable();
  if (extra) return text.replace(/[\s\S]/g, (letter) => extra.get(letter) || (table.get(letter) ?? letter));
  return text.replace(/[^\0-\x7f]/g, (letter) => table.get(letter) ?? letter);
}
