import { decodeHTMLStrict } from 'entities';

/**
 * The text with its HTML character references, named and numeric, as characters. A reference ends with a semicolon:
 * addresses such as "?a=1&copy=2" stay as they are.
 */
export function decodeEntities(text: string): string {
  return text.includes('&') ? decodeHTMLStrict(text) : text;
}
