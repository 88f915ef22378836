import { decodeHTMLStrict, escapeText, escapeUTF8 } from 'entities';

/**
 * The text with its HTML character references, named and numeric, as characters. A reference ends with a semicolon:
 * addresses such as "?a=1&copy=2" stay as they are.
 */
export const decodeEntities = (text: string): string => (text.includes('&') ? decodeHTMLStrict(text) : text);

/** The text as HTML text: quotes stay. */
export const textToHtml = (text: string): string => escapeText(text);

/**
 * The text without control characters and halves of characters. They can't stand in XML; one of them would make the whole
 * document unreadable.
 */
export const keepXmlCharacters = (text: string): string =>
  text.replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]|\p{Surrogate}/gu, '');

/** The text as XML text or attribute value. */
export const textToXml = (text: string): string => escapeUTF8(keepXmlCharacters(text));

/** Escapes the ampersands that begin no reference: browsers read "?a=1&copy=2" as "?a=1©=2". */
export const escapeLooseAmpersands = (text: string): string => text.replace(/&(?!#?\w+;)/g, '&amp;');
