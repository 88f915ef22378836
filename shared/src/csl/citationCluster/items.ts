import type { Pub } from '../../reference/types';

/** How one reference is cited, in the words of the text forms. */
export interface CitationItemOptions {
  noAuthor?: boolean;
  noYear?: boolean;
  /** The author stands in the sentence: "Smith (2020)". */
  narrative?: boolean;
  /** The work is listed but not cited in the text. */
  bibliographyOnly?: boolean;
  plainText?: boolean;
  prefix?: string;
  suffix?: string;
  locator?: string;
  /** A locator type of CSL, such as "page". */
  locatorLabel?: string;
  /** Stands in place of the whole citation. */
  override?: string;
}

/** One reference of a citation. Which members beside the options are needed depends on the form. */
export interface CitationClusterItem {
  options?: CitationItemOptions;
  pub?: Pub;
  citekey?: string;
  /** The names that the service has given the reference and the document. */
  alias?: string;
  docAlias?: string;
  /** What a link stands for: a citation or an entry of the bibliography. */
  linkType?: 'c' | 'b';
}

export type CitationCluster = readonly CitationClusterItem[];

const flagNames = [
  'noAuthor',
  'noYear',
  'narrative',
  'bibliographyOnly',
  'plainText',
  'prefix',
  'suffix',
  'locator',
] as const;

export type ClusterFlags = Record<(typeof flagNames)[number], boolean> & { override?: string };

/** Which options at least one reference of the citation has. */
export function getClusterFlags(cluster: CitationCluster): ClusterFlags {
  const has = (name: (typeof flagNames)[number]) => cluster.some(({ options }) => options?.[name]);
  const flags = Object.fromEntries(flagNames.map((name) => [name, has(name)])) as Record<
    (typeof flagNames)[number],
    boolean
  >;
  const override = cluster.findLast(({ options }) => options?.override)?.options?.override;
  return override ? { ...flags, override } : flags;
}

export const invalidCitation = (reason: string) => new Error(`INVALID CITATION: ${reason}`);
