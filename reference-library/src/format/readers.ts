/** The formats as the library object offers them, each under its format name. */
export { Bibtex } from './bibtex';
export { CSL } from './csl';
export { Ris } from './ris';
