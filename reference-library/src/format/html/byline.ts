import { isTainted } from '../../library/parseNames';
import { beginningOf, type Document, type Element, elementsBelow, matches } from '../../runtime/tree';
import groups from './data/bylineSelectors.json';
import type { Place } from './places';

interface Candidate extends Place {
  text: string;
}

/** What one selector has found. */
interface Finds {
  candidates: Candidate[];
  addresses: Set<string>;
}

const selectors = groups.flatMap((group, place) =>
  group.map((selector) => ({ selector, isLink: selector.includes('a[href'), isLoose: place > 0 })),
);

/** A longer text is no name. */
const longestByline = 1000;

/** Selectors look at all that is around an element, which takes long in markup that is never closed. */
const deepestByline = 500;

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
  const found = new Map<string, Finds>(
    selectors.map(({ selector }) => [selector, { candidates: [], addresses: new Set() }]),
  );
  const add = (element: Element) => {
    const text = beginningOf(element, longestByline).replace(/\s+/g, ' ').trim();
    if (text.length <= 2) return;
    const place = placeOf(element);
    const address = element.attribs.href ?? '';
    for (const { selector, isLink, isLoose } of selectors) {
      if (!matches(selector, element)) continue;
      const { candidates, addresses } = found.get(selector)!;
      if (isLink && (!address || addresses.has(address))) continue;
      if (isLoose && candidates[0] && candidates[0].depth !== place.depth) continue;
      addresses.add(address);
      candidates.push({ ...place, text });
    }
  };
  const elements = Array.from(elementsBelow(page)).filter(
    (element) => Object.keys(element.attribs).length > 0 && placeOf(element).depth < deepestByline,
  );
  for (const [place, group] of groups.entries()) {
    const selector = group.join();
    for (const element of elements) if (matches(selector, element)) add(element);
    const { finds, words } = limits[place]!;
    for (const selector of group) {
      const { candidates } = found.get(selector)!;
      if (candidates.length > finds) continue;
      const names = candidates
        .filter(({ isAside, text }) => !isAside && text.length > 3 && text.includes(' '))
        .map(({ text }) => text)
        .filter((text) => countWords(text) <= words && !isTainted(text));
      if (names.length > 0) return names;
    }
  }
  return [];
}
