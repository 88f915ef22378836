import type { Element } from '../../runtime/tree';
import { _newMetaTag } from './metaTag';

/**
 * Reads a cited work, which the page describes in a single tag: "citation_title=Soil; citation_author=A Smith". Returns
 * one tag for each value, or undefined if the work has neither title nor author.
 */
export function readCitedWork(content: string): Element[] | undefined {
  const [, ...parts] = content
    .replace(/\s+/g, ' ')
    .replace(/; ?$/, '')
    .split(/;? ?(citation_[a-z_]{1,40}) ?=/i);
  const tags: Element[] = [];
  for (let at = 0; at < parts.length; at += 2) {
    const value = parts[at + 1]!.trim();
    if (value) tags.push(_newMetaTag(parts[at]!.toUpperCase(), value));
  }
  // PLOS repeats the volume as the number.
  const contentOf = (name: string) => tags.find(({ attribs }) => attribs.name === name)?.attribs.content;
  const number = contentOf('CITATION_NUMBER');
  const own =
    number && number === contentOf('CITATION_VOLUME')
      ? tags.filter(({ attribs }) => attribs.name !== 'CITATION_NUMBER')
      : tags;
  return own.some(({ attribs }) => /CITATION_(?:TITLE|AUTHOR)/.test(attribs.name!)) ? own : undefined;
}
