import type { PatternTexts } from '../patterns';
import { type DriverSiteEntry, siteEntries } from './table';

/** What a driver knows its pages by. */
export interface DriverSignature {
  url?: PatternTexts;
  body?: PatternTexts;
  webimport?: PatternTexts;
  webimport_exclude?: PatternTexts;
  ref_exclude?: PatternTexts;
  direct_import_format?: string | null;
}

/** A driver of a site, by the site's name. */
export interface SiteDriver {
  name: string;
  signature?: DriverSignature;
  /** What a page says when its PDF file is not open to the reader, or only after signing in; of PDF drivers. */
  accessSignature?: PatternTexts;
  loginSignature?: PatternTexts;
}

type PatternMember = Exclude<keyof DriverSignature, 'direct_import_format'>;

/** Which members of a site each kind of driver takes over, and under which names. */
const members: Record<string, Partial<Record<PatternMember, keyof DriverSiteEntry>>> = {
  meta: {
    url: 'urls',
    body: 'body_sigs',
    webimport: 'article_sigs',
    webimport_exclude: 'article_exclude_sigs',
  },
  pdf: { url: 'urls', body: 'pdf_body_sigs' },
  ref: { url: 'urls', ref_exclude: 'ref_exclude_sigs' },
};

/** Gives each driver the patterns of its site. What the site doesn't have stays as the driver brings it. */
export function loadDriverSigs(drivers: readonly SiteDriver[], kind: string): void {
  const taken = Object.hasOwn(members, kind) ? members[kind]! : {};
  for (const driver of drivers) {
    const site = siteEntries.get(driver.name);
    driver.signature ??= {};
    const { signature } = driver;
    for (const [member, source] of Object.entries(taken) as [PatternMember, keyof DriverSiteEntry][]) {
      signature[member] = (site?.[source] as PatternTexts | undefined) ?? signature[member] ?? [];
    }
    if (kind === 'meta') signature.direct_import_format = site?.direct_import_format ?? null;
    if (kind === 'pdf') {
      driver.accessSignature = site?.pdf_restricted_sigs ?? driver.accessSignature ?? [];
      driver.loginSignature = site?.login_required_sigs ?? [];
    }
    if (Object.keys(signature).length === 0) {
      console.warn('  warning: driver', driver.name, 'has zero sigs!');
    }
  }
}
