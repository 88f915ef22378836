import { decodeEntities, textToHtml, textToXml } from '@reflorium/shared';
import { host } from '../../host';

/** The text as HTML text. Bare tags named in `exclude` stay markup, written either way. */
function escapeMarkup(text: string, options: { exclude?: readonly string[] } = {}): string {
  const plain = text.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&amp;', '&');
  let html = textToHtml(plain);
  for (const name of options.exclude ?? []) {
    html = html.replaceAll(`&lt;${name}&gt;`, `<${name}>`).replaceAll(`&lt;/${name}&gt;`, `</${name}>`);
  }
  return html;
}

export { escapeMarkup as escape };

/** A text as XML text or attribute value; any other value as it is. */
export function escapeXML(value: string): string;
export function escapeXML<T>(value: T): T;
export function escapeXML(value: unknown): unknown {
  return typeof value === 'string' ? textToXml(value) : value;
}

/** The text with its HTML character references as characters, by the host's decoder where it brings one. */
export const convertHtmlEntitiesToUnicode = (text: string): string =>
  (host.decodeEntities ?? decodeEntities)(text);

/** An attribute of an element of the page, or of a node that the server-side parser made. */
export function getHtmlAttribute(
  node: Element | { attribs: Record<string, string> },
  name: string,
): string | null | undefined {
  if ('attribs' in node) return Object.hasOwn(node.attribs, name) ? node.attribs[name] : undefined;
  return node.getAttribute(name);
}
