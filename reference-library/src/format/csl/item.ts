import type { Pub } from '@reflorium/shared';
import type { CslName } from '../../library/authors/write';
import type { CslDate } from '../../library/dates';
import type { StyleConfig } from './styleRules';

/** A reference as a citation processor takes it: CSL variables, and some members of our own. */
export interface CslItem {
  type: string;
  id?: string;
  issued?: CslDate;
  /** The record that the item was made from. */
  'rf-data'?: Pub;
  /** By field: its variable, and the signs that stand around its value. */
  _annotation?: Record<string, Annotation>;
  /** By variable: from full names to their abbreviations. */
  abbreviations?: Record<string, Record<string, string>>;
  [variable: string]: string | CslName[] | CslDate | object | undefined;
}

export interface Annotation {
  csl: string;
  symbols: readonly [start: string, end: string];
}

export type Annotations = Record<string, Annotation>;

export interface CslWriteOptions {
  /** Changes that a style asks for, also as JSON text. */
  style_conf?: StyleConfig | string;
  /** The language in which references are written. */
  lang?: string;
  /** Put after titles and the journal's name. */
  prefixSuffix?: string;
  includeDOI?: boolean | number;
  /** As `includeDOI` unless given. */
  includeURL?: boolean | number;
  /** Decides alone whether DOI and URL stay; a record's own member goes before it. */
  online_source?: unknown;
  /** Put signs around each value, to find it again in the formatted text. */
  annotate?: boolean;
  /** Fields that are written under their own names. */
  extraKeys?: readonly string[];
  /** Give JSON text. */
  stringOutput?: boolean;
  /** Leave out `rf-data`. */
  noDataBackup?: boolean;
}
