import type { AuthorName } from '@reflorium/shared';
import { bareCatalogueName } from '../../library/parseNames/prepare';

/** "Smith, John, MD" and "Smith, John (Liège)", family names first. A name without a comma is a family name. */
export const parseCatalogueNames = (texts: readonly string[]): AuthorName[] =>
  texts.flatMap((text) => {
    const [last, first] = bareCatalogueName(text).split(/,\s*/);
    return last ? { last, ...(first && { first }) } : [];
  });
