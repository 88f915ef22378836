import { textToHtml } from '../text/entities';

/** HTML that is safe to show. Only what builds HTML or cleans it makes one; any other text is escaped. */
export class Html {
  constructor(readonly text: string) {}
}

export type HtmlContent = Html | string | number | false | null | undefined | readonly HtmlContent[];

export function toHtml(content: HtmlContent): string {
  if (content instanceof Html) return content.text;
  if (Array.isArray(content)) return content.map(toHtml).join('');
  return content || content === 0 ? textToHtml(String(content)) : '';
}

export type HtmlAttributes = Readonly<Record<string, string | undefined>>;

/** An element. Attributes that are undefined are left out. */
export function element(name: string, attributes: HtmlAttributes, ...content: HtmlContent[]): Html {
  const written = Object.entries(attributes).flatMap(([key, value]) =>
    value === undefined ? [] : [` ${key}="${textToHtml(String(value)).replaceAll('"', '&quot;')}"`],
  );
  return new Html(`<${name}${written.join('')}>${toHtml(content)}</${name}>`);
}

export const div = (names: string, ...content: HtmlContent[]) => element('div', { class: names }, ...content);
export const span = (names: string, ...content: HtmlContent[]) =>
  element('span', { class: names }, ...content);

/** What has any text, with something between each two. */
export const joinHtml = (contents: readonly HtmlContent[], between: HtmlContent): Html =>
  new Html(contents.map(toHtml).filter(Boolean).join(toHtml(between)));

export const joinClasses = (...names: readonly (string | false | undefined)[]): string =>
  names.filter(Boolean).join(' ');
