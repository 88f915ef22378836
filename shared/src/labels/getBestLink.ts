import { readFields } from '../reference/readFields';
import type { Pub } from '../reference/types';

/** Pages that only describe a work. */
const isIndexPage = (link: string) =>
  /\/\/(?:www\.)?(?:ncbi\.nlm\.nih\.gov\/pubmed|pubmed\.ncbi\.nlm\.nih\.gov)\/\d+|arxiv\.org/i.test(link);

/** What links lead to, the best first; the first kind that fits a link counts. */
const kinds = [
  { rank: 3, fits: (link: string) => /pdf/i.test(link) },
  { rank: 0, fits: (link: string) => /10\.\d{4,5}\//.test(link) },
  { rank: 2, fits: (link: string) => /\/pmc\/articles\/|scopus|clarivate|ovid/i.test(link) },
  { rank: 4, fits: (link: string) => /^https?:\/\/[^/]*\/?$/i.test(link) },
  { rank: -1, fits: isIndexPage },
  { rank: 1, fits: () => true },
];

/** The address at which a reference is best opened. */
export function getBestLink(pub: Pub): string | undefined {
  const { doi, url = [] } = readFields<Pub>(pub);
  if (doi) return `https://doi.org/${doi}`;
  return url
    .map((link) => ({ link, rank: kinds.find(({ fits }) => fits(link))!.rank }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => a.rank - b.rank)[0]?.link;
}
