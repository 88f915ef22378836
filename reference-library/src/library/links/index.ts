export { checkValidityOfISSN, cleanDoi, extractDoi } from '@reflorium/shared';
export { type AssociatedItem, addCrawlUrls, addUrl, addWebimportSha1, addXref } from './additions';
export * from './displayLinks';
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
