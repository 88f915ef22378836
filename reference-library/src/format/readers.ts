/** The formats as the library object offers them, each under its format name. */
export { Bibtex } from './bibtex';
export { ContextObject } from './contextObject';
export { CSL } from './csl';
export { Datacite } from './datacite';
export { EndNote } from './endNote';
export { ISI } from './isi';
export { MARC, MARCXML } from './marc';
export { MendeleyJson } from './mendeley';
export { Pdf } from './pdf';
export { PNX } from './pnx';
export { PubMedNBIB } from './pubMedNbib';
export { PubMedXML } from './pubMedXml';
export { RefloriumJSON } from './refloriumJson';
export { Ris } from './ris';
export { TEI } from './tei';
export { Unixref } from './unixref';
export { XMP } from './xmp';
export { Zotero } from './zotero';
