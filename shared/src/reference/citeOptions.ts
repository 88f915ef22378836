import type { CitationParts } from '../csl/citationParts';

/** How one citation of a reference is written. Every member is optional when read. */
export interface CiteOptions {
  /** The reference that the options belong to. */
  id?: string;
  /** A locator term of CSL, such as "page" or "chapter". */
  locator_label?: string;
  locator?: string;
  prefix?: string;
  suffix?: string;
  /** Leaves the author out of the citation in the text. */
  no_author?: boolean;
}

/** The same in the words of the citation processor. */
export interface ProcessorOptions {
  locator?: string;
  label?: string;
  prefix?: string;
  suffix?: string;
  'suppress-author'?: boolean;
}

interface Choice {
  label: string;
  value: string;
}

/** What the citation dialog shows for an option that is a text, or a switch. */
type TextControl =
  { kind: 'text'; label: string } | { kind: 'choice'; label: string; choices: readonly Choice[] };
type SwitchControl = { kind: 'checkBox'; label: string };

interface CiteOptionRow<Value> {
  /** What holds when nothing is said. It is not kept in documents. */
  standard: Value;
  control: Value extends boolean ? SwitchControl : TextControl;
  /** The line of the dialog that the control stands in, behind those of earlier rows. */
  line: `${string}Line`;
  /** What the analytics service calls it. */
  trackedName: string;
  /**
   * What its own words are when they stand in the document: a place in the work or a remark, which the program has written and may
   * change. Words that no option has are taken for the user's, and kept.
   */
  words: 'place' | 'remark' | null;
  /** What it tells the citation processor when it is set. */
  processor(options: CiteOptions): ProcessorOptions;
  /** What it changes in the short form of a citation. */
  parts(options: CiteOptions): Partial<CitationParts>;
}

const locatorTerms = [
  'Book',
  'Chapter',
  'Column',
  'Figure',
  'Folio',
  'Issue',
  'Line',
  'Note',
  'Opus',
  'Page',
  'Paragraph',
  'Part',
  'Section',
  'Sub verbo',
  'Verse',
  'Volume',
].map((label) => ({ label, value: label.toLowerCase() }));

/** All that is true of each option, in the order of the dialog. */
export const citeOptionTable = {
  locator_label: {
    standard: 'page',
    control: { kind: 'choice', label: 'Kind of number', choices: locatorTerms },
    line: 'locatorLine',
    trackedName: 'locator',
    words: null,
    // It is printed with its number.
    processor: () => ({}),
    parts: () => ({}),
  },
  locator: {
    standard: '',
    control: { kind: 'text', label: 'Number' },
    line: 'locatorLine',
    trackedName: 'number',
    words: 'place',
    processor: ({ locator, locator_label }) => ({
      locator,
      label: locator_label?.toLowerCase().replace(' ', '-') || 'page',
    }),
    parts: ({ locator, locator_label }) =>
      locator_label ? { locator: `${locator_label.toLowerCase()} ${locator}` } : {},
  },
  prefix: {
    standard: '',
    control: { kind: 'text', label: 'Prefix' },
    line: 'prefixLine',
    trackedName: 'prefix',
    words: 'remark',
    processor: ({ prefix }) => ({ prefix }),
    parts: ({ prefix }) => ({ prefix }),
  },
  suffix: {
    standard: '',
    control: { kind: 'text', label: 'Postfix' },
    line: 'prefixLine',
    trackedName: 'postfix',
    words: 'remark',
    processor: ({ suffix }) => ({ suffix }),
    parts: ({ suffix }) => ({ suffix }),
  },
  no_author: {
    standard: false,
    control: { kind: 'checkBox', label: 'Suppress Author' },
    line: 'noAuthorLine',
    trackedName: 'suppress-author',
    words: null,
    processor: () => ({ 'suppress-author': true }),
    parts: () => ({ authorSuppressed: true }),
  },
} as const satisfies {
  [Name in Exclude<keyof CiteOptions, 'id'>]: CiteOptionRow<Required<CiteOptions>[Name]>;
};

export type CiteOptionName = keyof typeof citeOptionTable;

export const citeOptionNames = Object.keys(citeOptionTable) as readonly CiteOptionName[];

/** Options as they are when nothing is said of them. */
export const defaultCiteOptions = Object.fromEntries(
  citeOptionNames.map((name) => [name, citeOptionTable[name].standard]),
) as Required<Omit<CiteOptions, 'id'>>;

interface Written {
  processor: ProcessorOptions;
  parts: Partial<CitationParts>;
}

/** What all options that are set say together, to the processor or for the short form. */
export function writeCiteOptions<Form extends keyof Written>(
  form: Form,
  options: CiteOptions = {},
): Written[Form] {
  const written = {};
  for (const name of citeOptionNames) {
    if (options[name]) Object.assign(written, citeOptionTable[name][form](options));
  }
  return written;
}
