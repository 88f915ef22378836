import { createRateLimit } from './base';

export { ArXiv } from './ArXiv';
export { AbstractPlugin } from './base';
export { AllISBN } from './books/AllISBN';
export { GoogleBooks } from './books/GoogleBooks';
export { ISBNdb } from './books/ISBNdb';
export { OpenLibrary } from './books/OpenLibrary';
export { PublishersPage, References } from './crawls';
export { CrossRef } from './crossRef/CrossRef';
export { CrossRefSearch } from './crossRef/CrossRefSearch';
export { Vexa } from './crossRef/Vexa';
export {
  GoogleScholar,
  GoogleScholarDomainBase,
  GoogleScholarRateLimit,
} from './googleScholar/GoogleScholar';
export { MultiSearch } from './multiSearch/MultiSearch';
export { PubMed } from './pubMed/PubMed';

export const PubMedRateLimit = createRateLimit(50, 100, 500);
