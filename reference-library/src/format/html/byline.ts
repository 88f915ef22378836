import { isTainted } from '../../library/parseNames';
import { beginningOf, createFinder, type Document, type Element } from '../../runtime/tree';
import groups from './data/bylineSelectors.json';
import type { Place } from './places';

/** A longer text is no name. */
const longestByline = 1000;

const countWords = (text: string) => text.split(' ').length;

/** How many finds a selector of each group may have, and how many words a name that it finds. */
const limits = [
  { finds: Number.POSITIVE_INFINITY, words: Number.POSITIVE_INFINITY },
  { finds: 3, words: 4 },
  { finds: 1, words: 3 },
];

/**
 * The authors that a page names in its text, for pages that don't say them in tags. First asked for is markup made for
 * authors, then links to their pages, last what is only called so; there a name counts when few stand in one place.
 */
export function findByline(page: Document, placeOf: (element: Element) => Place): string[] {
  const find = createFinder(page);
  /** What each group before has found. Whoever looks like an author in two ways is counted twice. */
  const earlier: ReadonlySet<Element>[] = [];

  for (const [at, group] of groups.entries()) {
    const { finds, words } = limits[at]!;
    const found = group.map((selector) => find(selector));
    for (const [place, selector] of group.entries()) {
      const elements = found[place]!;
      const again = earlier.flatMap((others) => elements.filter((element) => others.has(element)));
      const isLink = selector.includes('a[href');
      const addresses = new Set<string>();
      const candidates: (Place & { text: string })[] = [];
      for (const element of [...again, ...elements]) {
        const { href = '' } = element.attribs;
        if (isLink && (!href || addresses.has(href))) continue;
        const text = beginningOf(element, longestByline).replace(/\s+/g, ' ').trim();
        if (text.length <= 2) continue;
        const { depth, isAside } = placeOf(element);
        if (at > 0 && candidates[0] && candidates[0].depth !== depth) continue;
        addresses.add(href);
        candidates.push({ depth, isAside, text });
      }
      if (candidates.length > finds) continue;
      const names = candidates
        .filter(({ isAside, text }) => !isAside && text.length > 3 && text.includes(' '))
        .map(({ text }) => text)
        .filter((text) => countWords(text) <= words && !isTainted(text));
      if (names.length > 0) return names;
    }
    earlier.push(new Set(found.flat()));
  }
  return [];
}
