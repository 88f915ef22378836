export { type AssociatedItem, addCrawlUrls, addUrl, addWebimportSha1, addXref } from './additions';
export * from './displayLinks';
export { cleanDoi, extractDoi } from './dois';
export { checkValidityOfISSN } from './identifiers';
export * from './links';
export {
  getArxivLink,
  getDoiLink,
  getIdentifierFieldNames,
  getLCCNLink,
  getMRLink,
  getPMCLink,
  getPubMedLink,
  getScopusLink,
  getZBLLink,
  hasIdentifier,
} from './services';
