export { authorStringClassification, isConcatenatedAuthor, type NameClass } from './nameClass';
export { isCollectiveName, isTainted } from './organisations';
export {
  type NameOptions,
  parseAuthor,
  parseFullName,
  readName as _parseAuthorStringHelper,
} from './parseAuthor';
export { type NameListOptions, parseAuthorList } from './parseAuthorList';
