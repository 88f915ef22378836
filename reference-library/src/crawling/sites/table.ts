import { escapeLiteral } from '@reflorium/shared';
import type { PatternTexts } from '../patterns';
import sites from './data/sites.json';

export type SiteName = keyof typeof sites;

/** What is known of a site. Patterns of addresses are searched anywhere in an address, those of pages in their HTML. */
export interface DriverSiteEntry {
  /** The site's addresses. */
  urls: readonly string[];
  /** Addresses of articles, and those that never are one. */
  article_sigs?: readonly string[];
  article_exclude_sigs?: readonly string[];
  /** What tells pages of the site's platform. */
  body_sigs?: readonly string[];
  /** What leads from a page to the article's PDF file. */
  pdf_body_sigs?: PatternTexts;
  /** What a page says to readers who may not read the whole text, or only after they have signed in. */
  pdf_restricted_sigs?: readonly string[];
  login_required_sigs?: readonly string[];
  /** Addresses that lead to no reference list. */
  ref_exclude_sigs?: readonly string[];
  /** False: nobody needs a library proxy to reach the site. */
  proxify?: boolean;
  /** The reader that imports the site's pages directly. */
  direct_import_format?: string;
  note?: string;
  /** Written in when the entry is given as an answer. */
  name?: string;
}

/**
 * The data name an address by its domain, perhaps with the start of a path; a pattern stands between exclamation marks.
 * A domain is no part of a longer one: "cell.com" is not "vascularcell.com".
 */
function toAddressPattern(text: string): string {
  if (text.startsWith('!')) return text;
  const [domain = '', ...path] = text.split('/');
  const rest = path.length > 0 ? `(?::\\d+)?/${path.map(escapeLiteral).join('/')}` : '';
  return `!(?:^|[./])${escapeLiteral(domain)}${rest}(?![\\w.-])!`;
}

/** The sites by name. Where two know the same address, the first is asked first. */
export const siteEntries: ReadonlyMap<string, DriverSiteEntry> = new Map(
  Object.entries<DriverSiteEntry>(sites).map(([name, entry]) => [
    name,
    { ...entry, urls: entry.urls.map(toAddressPattern) },
  ]),
);
