import type { Pub } from '@reflorium/shared';

interface Service {
  /** What stands before the identifier in a link. The identifier follows as it is: such links are stored keys. */
  link: string;
  /** Finds the identifier in a link. */
  inLink?: RegExp;
}

/** The outside services that an identifier of a reference leads to. */
export const services = {
  doi: { link: 'http://dx.doi.org/', inLink: /^((?:http:\/\/)?dx\.doi\.org.*|(?:https:\/\/)?doi\.org.*)/s },
  pmid: {
    link: 'https://www.ncbi.nlm.nih.gov/pubmed/',
    inLink: /(?:pubmed\.ncbi\.nlm\.nih\.gov|ncbi\.nlm\.nih\.gov\/pubmed)\/(\d+)/i,
  },
  pmc: {
    link: 'https://www.ncbi.nlm.nih.gov/pmc/articles/',
    inLink: /(?:pmc\.ncbi\.nlm\.nih\.gov|ncbi\.nlm\.nih\.gov\/pmc)\/articles\/(PMC\d+)/i,
  },
  zbl: {
    link: 'https://zbmath.org/?q=an:',
    inLink: /zbmath\.org\/\?q=an:(.*)/s,
  },
  mr: {
    link: 'http://www.ams.org/mathscinet-getitem?mr=',
    inLink: /ams\.org\/mathscinet-getitem\?mr=(.*)/s,
  },
  arxivid: { link: 'http://arxiv.org/abs/' },
  lccn: { link: 'http://lccn.loc.gov/' },
  scopusid: {
    link: 'https://www.reaxys.com/reaxys/secured/fulltext.do?performed=true&citationNumber=',
  },
} as const satisfies Partial<Record<keyof Pub, Service>>;

type Identified = { [F in keyof typeof services]?: string };

const linkBuilder = (field: keyof typeof services) => (pub: Identified) => services[field].link + pub[field];

export const getDoiLink = linkBuilder('doi');
export const getPubMedLink = linkBuilder('pmid');
export const getPMCLink = linkBuilder('pmc');
export const getArxivLink = linkBuilder('arxivid');
export const getLCCNLink = linkBuilder('lccn');
export const getMRLink = linkBuilder('mr');
export const getZBLLink = linkBuilder('zbl');
export const getScopusLink = linkBuilder('scopusid');

const identifierFieldNames = ['arxivid', 'isbn', 'doi', 'patent_number', 'pmc', 'pmid', 'zbl', 'mr'] as const;

export const getIdentifierFieldNames = (): (typeof identifierFieldNames)[number][] => [
  ...identifierFieldNames,
];

export const hasIdentifier = (pub: Pub): boolean => identifierFieldNames.some((field) => pub[field]);
