export {
  formatAuthorYear,
  formatYear,
  getJournalField,
  getJournalString,
  type LabelOptions,
} from '@reflorium/shared';
export * from './accessors';
export * from './completeness';
export {
  formatAuthorYearJournal,
  formatAuthorYearLink,
  formatYearTitle,
  getEndNoteCitation,
  toText,
} from './labels';
export * from './names';
export * from './typeListing';
