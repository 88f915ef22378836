import type { ProductMode, PubtypeSchema } from '@reflorium/shared';
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import type { EditorLibrary } from './formValues';

/** What holds for the whole form. */
export interface GlobalState {
  app: ProductMode;
  /** Language and region of the interface, such as "en" and "us". */
  lang: string;
  loc: string;
  /** The metadata search service. */
  vexaUrl: string;
  /** The program around the form, as that service is told. */
  sourceApp: string;
  schema: PubtypeSchema;
  library: EditorLibrary;
}

const globalContext = createContext<GlobalState | undefined>(undefined);

export function GlobalProvider({ state, children }: { state: GlobalState; children: ReactNode }) {
  return <globalContext.Provider value={state}>{children}</globalContext.Provider>;
}

export function useGlobal(): GlobalState {
  const state = useContext(globalContext);
  if (!state) throw new Error('useGlobalContext must be used with a GlobalContextProvider');
  return state;
}

interface FocusState {
  focusedField: string;
  /** A field that is pointed at in a formatted citation. */
  hoveredCSLField: string;
  setFocusedField: (name: string) => void;
  setHoveredCSLField: (name: string) => void;
}

const nothing = () => {};

const focusContext = createContext<FocusState>({
  focusedField: '',
  hoveredCSLField: '',
  setFocusedField: nothing,
  setHoveredCSLField: nothing,
});

export function FocusFieldProvider({ children }: { children: ReactNode }) {
  const [focusedField, setFocusedField] = useState('');
  const [hoveredCSLField, setHoveredCSLField] = useState('');
  const state = useMemo(
    () => ({ focusedField, hoveredCSLField, setFocusedField, setHoveredCSLField }),
    [focusedField, hoveredCSLField],
  );
  return <focusContext.Provider value={state}>{children}</focusContext.Provider>;
}

export const useFocusField = () => useContext(focusContext);
