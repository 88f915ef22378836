export { isCollectiveName, isTainted } from './organisations';
export { type NameOptions, parseAuthor, readName as _parseAuthorStringHelper } from './parseAuthor';
export {
  authorStringClassification,
  isConcatenatedAuthor,
  type NameClass,
  type NameListOptions,
  parseAuthorList,
} from './parseAuthorList';
