import { identifiers } from '../identifiers/identifiers';
import { readFields } from '../reference/readFields';
import type { Pub } from '../reference/types';

/** Pages that only describe a work. */
const isIndexPage = (link: string) =>
  identifiers.pmid.inLink.test(link) || identifiers.arxivid.site.test(link);

/** What links lead to, the best first; the first kind that fits a link counts. */
const kinds = [
  { rank: 3, fits: (link: string) => /pdf/i.test(link) },
  { rank: 0, fits: (link: string) => /10\.\d{4,5}\//.test(link) },
  {
    rank: 2,
    fits: (link: string) => identifiers.pmc.site.test(link) || /scopus|clarivate|ovid/i.test(link),
  },
  { rank: 4, fits: (link: string) => /^https?:\/\/[^/]*\/?$/i.test(link) },
  { rank: -1, fits: isIndexPage },
  { rank: 1, fits: () => true },
];

/**
 * The link of a reference that leads to the work itself, the best first. Undefined where it has only entries in databases:
 * `Pubtypes` of the library knows an address for these too.
 */
export function getBestLink(pub: Pub): string | undefined {
  const { doi, url = [] } = readFields<Pub>(pub);
  if (doi) return `https://doi.org/${doi}`;
  return url
    .map((link) => ({ link, rank: kinds.find(({ fits }) => fits(link))!.rank }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => a.rank - b.rank)[0]?.link;
}
