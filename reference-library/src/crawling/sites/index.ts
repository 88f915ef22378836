import { escapeLiteral } from '@reflorium/shared';
import { getRegex } from '../../runtime/text';
import { serviceUrl } from '../../services';
import { fitsAny } from '../patterns';
import { loadDriverSigs } from './signatures';
import { type DriverSiteEntry, type SiteName, siteEntries } from './table';

export type { DriverSignature, SiteDriver } from './signatures';
export type { DriverSiteEntry, SiteName } from './table';

/** What is known of a site; an empty record for one that isn't known. */
const get = (name: string): Partial<DriverSiteEntry> => siteEntries.get(name) ?? {};

/** An address of the DOI resolver with a DOI behind it. */
function isDoiLink(address: string): boolean {
  const { host } = new URL(serviceUrl('doiResolver'));
  return getRegex(`!https?://[^/]*${escapeLiteral(host)}/10\\.\\d{4,}/.!`).test(address);
}

/**
 * The site of an address, where a library proxy may be needed to read it: false for no address, null for one of no
 * such site.
 */
function isSupportedUrl(
  address: string | null | undefined,
): false | null | { name: 'DOI' } | DriverSiteEntry {
  if (!address) return false;
  if (isDoiLink(address)) return { name: 'DOI' };
  for (const [name, entry] of siteEntries) {
    if (entry.proxify === false || !fitsAny(entry.urls, address)) continue;
    entry.name = name;
    return entry;
  }
  return null;
}

/** The sites that the library knows, and what is asked about them. */
export const DriverUrls = {
  ...(Object.fromEntries(siteEntries) as Record<SiteName, DriverSiteEntry>),
  get,
  getUrls: (name: string) => get(name).urls,
  getArticleSigs: (name: string) => get(name).article_sigs,
  getArticleExcludeSigs: (name: string) => get(name).article_exclude_sigs,
  getBodySigs: (name: string) => get(name).body_sigs,
  getPdfBodySigs: (name: string) => get(name).pdf_body_sigs,
  getPdfRestrictedSigs: (name: string) => get(name).pdf_restricted_sigs,
  getLoginRequiredSigs: (name: string) => get(name).login_required_sigs,
  getRefExcludeSigs: (name: string) => get(name).ref_exclude_sigs,
  isSupportedUrl,
  loadDriverSigs,
};
