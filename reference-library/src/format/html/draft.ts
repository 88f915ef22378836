import type { AuthorName, Pub } from '@reflorium/shared';

/** A record while the tags of a page fill it. */
export interface Draft extends Omit<Pub, 'issn' | 'keywords'> {
  author: AuthorName[];
  editor: AuthorName[];
  url: string[];
  /** Pictures and icons of the page. */
  imageurl: string[];
  issn: string[];
  keywords: string[];
  abstract: string;
  startpage?: string;
  endpage?: string;
  /** What the page calls its type. */
  subtype?: string;
  datestart?: string;
  dateend?: string;
  website_title?: string;
  website_name?: string;
}

/** Members that a page's record has beside the fields of a reference; its clean-up folds the pages into one field. */
export interface PageRecord extends Pub {
  imageurl?: string[];
  startpage?: string;
  endpage?: string;
}

/** The draft with what is known of the tags that it is made of. */
export interface Reading {
  draft: Draft;
  /** The contents of each tag, by its name. */
  values: Map<string, string[]>;
  /** The titles that tags give the page, less the site's name. */
  titles: string[];
  /** The language of the page's markup. */
  pageLanguage: string;
  /** The authors were found in the page's text. */
  hasBylineAuthors: boolean;
  /** Tags made for citing have named persons. */
  hasCitedAuthors: boolean;
  /** An abstract stands that no other text replaces. */
  hasAbstract: boolean;
  iconLevel: number;
  lastDateTag: string;
}
