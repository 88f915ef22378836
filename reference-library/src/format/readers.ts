/** The formats as the library object offers them, each under its format name. */
export { Bibtex } from './bibtex';
export { ContextObject } from './contextObject';
export { CSL } from './csl';
export { Datacite } from './datacite';
export { MARC, MARCXML } from './marc';
export { PNX } from './pnx';
export { PubMedXML } from './pubMedXml';
export { Ris } from './ris';
export { Unixref } from './unixref';
