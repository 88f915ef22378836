import type { EditorFieldName, ProductMode, PubTypeId } from '@reflorium/shared';

/** A text that may differ by the product that shows it. */
export type ModeText = string | Readonly<Record<ProductMode, string>>;

/** What a field is called and what the editor says about it. An empty name leaves the one that it has anyway. */
export type FieldText = readonly [label: ModeText, help?: ModeText];
export type FieldTexts = Readonly<Partial<Record<EditorFieldName, FieldText>>>;

interface TypeTexts {
  /** One line for the list of types. */
  description: string;
  /** Other words for the type, for those who look for it. */
  synonyms: readonly string[];
  /** Where the type has words of its own. */
  fields: FieldTexts;
  /** The names of its sub-types. */
  subtypes: Readonly<Record<string, string>>;
  /** Where a sub-type has words of its own. Nothing that the type says of such a field holds for it. */
  subtypeFields?: Readonly<Record<string, FieldTexts>>;
}

/** All that the editor says in one language. */
export interface LocaleTexts {
  fields: FieldTexts;
  types: Readonly<Record<PubTypeId, TypeTexts>>;
}
