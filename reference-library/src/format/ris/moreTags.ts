import type { PubTypeId } from '@reflorium/shared';

type Tags = Readonly<Record<string, string>>;

const ofTypes: Partial<Record<PubTypeId, Tags>> = {
  RF_ARTICLE: { A2: 'editor', ED: 'editor' },
  RF_ARTWORK: { PB: 'institution' },
  RF_BOOK: { M1: 'series_number' },
  RF_BOOK_CHAPTER: { M1: 'series_number' },
  RF_CONFERENCE_PAPER: { ED: 'editor', CY: 'conference_location', T3: 'series' },
  RF_MANUSCRIPT: { AV: 'archive_location', DB: 'archive', M3: 'genre' },
  RF_PREPRINT: { PB: 'institution' },
  RF_PRESENTATION: { CY: 'conference_location', T2: 'conference' },
  RF_WEBSITE: { T2: 'booktitle' },
};

const ofProceedings: Tags = {
  T2: 'conference',
  T3: 'series',
  A2: 'editor',
  A3: 'series_editor',
  DA: 'conference_date',
};

/**
 * Returns the tags of a type that the table of fields doesn't have, each with its field. Proceedings are books, but have
 * a type code of their own.
 */
export const moreTags = (type: PubTypeId | undefined, code: string): [tag: string, field: string][] =>
  Object.entries(code === 'CONF' ? ofProceedings : ((type && ofTypes[type]) ?? {}));
