import { createReferenceStrings, type PubtypeSchema, type SnippetRules } from '@reflorium/shared';
import { createContext, useContext } from 'react';

/** What is asked of the schema of reference types. */
export type TypeNames = Pick<PubtypeSchema, 'getPubTypeName'>;

/** What rows of references are written with. */
export interface ReferenceTexts extends ReturnType<typeof createReferenceStrings> {
  typeNames: TypeNames | undefined;
}

export const createReferenceTexts = (
  library: { library: SnippetRules },
  typeNames?: TypeNames,
): ReferenceTexts => ({ ...createReferenceStrings(library), typeNames });

const textsContext = createContext<ReferenceTexts | undefined>(undefined);

/** Whoever draws references hands in the library's texts once. */
export const ReferenceTextsProvider = textsContext.Provider;

export function useReferenceTexts(): ReferenceTexts {
  const texts = useContext(textsContext);
  if (!texts) throw new Error('A reference is drawn without the texts of the library.');
  return texts;
}
