import type { FieldName } from './fieldNames';
import type { PubTypeId } from './pubTypeIds';
import type { Pub } from './types';

/** Which product asks: this one, or its sibling for citations alone. */
export type ProductMode = 'reflorium' | 'citvexa';

/** The editor knows one field that no stored reference has. */
export type EditorFieldName = FieldName | 'online_source';

/**
 * When the editor shows a field: always, when it has a value, when the user adds it, or never. One that needs a value
 * is offered for adding too.
 */
export type FieldStatus = 'default' | 'valueOnly' | 'hidden' | 'never';

/** One field as the editor shows it for a type. */
export interface PubtypeField {
  name: EditorFieldName;
  category: string;
  /** Its place within the category, from 1. */
  pos: number;
  label: string;
  /** HTML; empty when there is nothing to say. */
  help: string;
  /** Of the four units of a row. */
  size: 1 | 2 | 4;
  status: FieldStatus;
  /** The layout that a date starts with, or the first value of `online_source`. */
  default?: DateLayoutName | true;
  /** The service may be asked for values. */
  lookup?: true;
}

export interface PubtypeDescription {
  pubtype?: PubTypeId;
  subtype?: string;
  label?: string;
  description?: string;
  fields: PubtypeField[];
}

/** A type, or one of its sub-types, as a list to choose from offers it. */
export interface PubtypeOption {
  pubtype: PubTypeId;
  subtype?: string;
  label: string;
  desc: string;
  synonyms: string[];
  /** Whether the type is one of the main ones; only this product tells them apart. */
  mainType?: boolean;
}

export interface FieldCategory {
  id: string;
  label: string;
  description: string;
}

export type DateLayoutName = 'year' | 'yearmonth' | 'yearmonthday' | 'freestyle';

export interface DateLayoutPart {
  type: 'year' | 'month' | 'day' | 'yearOrFreestyle' | 'sep';
  /** What an empty input shows, or the separator itself. */
  label: string;
}

export interface DateLayout {
  label: string;
  fields: DateLayoutPart[];
}

/** What the metadata editor knows of the types of a reference. Languages are locales such as "en" or "de-AT". */
export interface PubtypeSchema {
  getPubType(
    type: string | undefined,
    subtype: string | null | undefined,
    language: string,
    mode?: ProductMode,
    /** Articles of the sibling mode show one of the two titles of their journal. */
    useJournalAbbr?: boolean,
  ): PubtypeDescription;
  getAllPubTypes(language?: string, mode?: ProductMode, sort?: boolean): PubtypeOption[];
  /** Undefined when the mode does not offer it. */
  getPubTypeName(
    type: string | undefined,
    subtype?: string | null,
    language?: string,
    mode?: ProductMode,
  ): string | undefined;
  getCategories(language?: string, mode?: ProductMode): FieldCategory[];
  getDateFormat(language?: string): Record<DateLayoutName, DateLayout>;
  /** A copy of the record that fits the mode. */
  checkPub(pub: Pub, mode?: ProductMode, source?: 'vexa'): Pub;
  /** The address at which the reference can be opened, at worst its entry in PubMed. */
  getBestLink(pub: Pub): string | undefined;
}
