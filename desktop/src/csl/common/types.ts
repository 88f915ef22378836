import type { DocPub } from '@reflorium/shared';

/** An element of a citation style or locale: the XML of the Citation Style Language as a tree. */
export interface CslElement {
  name: string;
  attrs: Readonly<Record<string, string>>;
  children: readonly (CslElement | string)[];
}

/** A citation style as the program's files and the service hold it. */
export interface CslStyle {
  _id: string;
  csljson?: CslElement;
  /** The id of the style whose rules it has, if they are another's. */
  follows?: string;
  /** 1 for a style that the user made. */
  is_custom_style?: number;
}

/** A style whose rules are there. */
export type FullCslStyle = CslStyle & { csljson: CslElement };

/** The words, dates and punctuation of a language. */
export interface CslLocale {
  _id: string;
  /** The locale that this one is a variant of; its own id for a main one. */
  primaryDialect: string;
  csljson: CslElement;
}

/** A citation as the worker thread takes it: its references in their order, each with how it is cited. */
export interface ClusterForCsl {
  id: string;
  /** The number of its note, or 0 in the text. */
  note_index: number;
  pubs: readonly DocPub[];
}

/** A formatted document, as HTML. */
export interface CslAnswer {
  /** By cluster, in their order. "[NO_PRINTED_FORM]" where the style shows nothing. */
  citations: ReadonlyMap<string, string>;
  /** By cluster: the references in the order in which they are printed. */
  works: ReadonlyMap<string, readonly string[]>;
  bibliography: { entries: string[]; meta: Partial<BibliographyMeta> };
}

/** How the bibliography is laid out. Empty where the style has none. */
export interface BibliographyMeta {
  /** The width of the numbers before the entries, in characters. */
  maxoffset: number;
  entryspacing: number;
  linespacing: number;
  /** How far all lines but the first are moved in, in characters. */
  hangingindent?: number;
  bibstart: string;
}
