import { type Pub, readFields } from '@reflorium/shared';
import { getDoiLink, getPMCLink, getPubMedLink } from '../links/services';

/**
 * The address at which a reference can be opened: the publisher's page before its PDF, and its entry in PubMed before
 * none. `getBestLink` of `shared` takes only links of its own, and none that leads to a mere entry.
 */
export function getAddressToOpen(record: Pub): string | undefined {
  const pub = readFields<Pub>(record);
  if (pub.doi) return getDoiLink(pub);
  const links = (pub.url ?? []).filter((link) => !/doi\.org|nih\.gov/i.test(link));
  const link = links.find((link) => !/pdf/i.test(link)) ?? links[0];
  if (link) return link;
  if (pub.pmid) return getPubMedLink(pub);
  return pub.pmc ? getPMCLink(pub) : undefined;
}
