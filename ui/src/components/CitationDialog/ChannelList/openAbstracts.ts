import { createContext, useContext } from 'react';

/** The results whose abstract is open, by their ids. Rows that are out of sight are not there to know it. */
export type OpenAbstracts = Set<string | undefined>;

const openAbstractsContext = createContext<OpenAbstracts>(new Set());

export const OpenAbstractsProvider = openAbstractsContext.Provider;
export const useOpenAbstracts = () => useContext(openAbstractsContext);
