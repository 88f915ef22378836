export * from './accessors';
export * from './completeness';
export {
  formatAuthorYear,
  formatAuthorYearJournal,
  formatAuthorYearLink,
  formatYear,
  formatYearTitle,
  getEndNoteCitation,
  getJournalField,
  getJournalString,
  type LabelOptions,
  toText,
} from './labels';
export * from './names';
export * from './typeListing';
