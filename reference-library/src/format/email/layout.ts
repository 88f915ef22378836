import type { Pub } from '@reflorium/shared';
import { type Element, isElement, isNamed, type ParentNode, select, textOf } from '../../runtime/tree';
import { type CitationFields, copyCitation } from '../reader/citations';
import { readEach } from '../reader/readEach';
import type { DateParts } from '../reader/rules';

/** A record while it is filled. */
export type Draft = Pub & DateParts;

function closest(element: Element, name: string): Element | undefined {
  for (let node = element.parent; node; node = node.parent) {
    if (isElement(node) && isNamed(node, name)) return node;
  }
  return undefined;
}

/** The nearest elements with a name around what a selector finds, each once. Mails nest their tables. */
export function around(selector: string, name: string, tree: ParentNode): Element[] {
  const found = select(selector, tree).flatMap((element) => closest(element, name) ?? []);
  return [...new Set(found)];
}

/** A reader of one kind of mail: where each work stands in it, and how it is read. */
export const readAlert =
  <E>(find: (tree: ParentNode) => E[], read: (entry: E) => Draft | undefined) =>
  (tree: ParentNode): Draft[] =>
    readEach('EMail', find(tree), read);

export const joinTexts = (elements: readonly Element[]): string => elements.map(textOf).join('').trimEnd();

const citationFields = ['journal', 'volume', 'pages', 'issue', 'year', 'month'] as const;

/** Puts what a citation says into a record. A DOI that the record has stays. */
export function copyBiblioData(record: Draft, text: string): boolean {
  const fields: (keyof CitationFields)[] = record.doi ? [...citationFields] : [...citationFields, 'doi'];
  return copyCitation(record, text, fields);
}

/** Puts the source line of a work into a record. Where no journal is found in it, it counts as `journal` alone. */
export function readSourceLine(record: Draft, text: string, journal: string): void {
  const told: Draft = { doi: record.doi };
  Object.assign(record, copyBiblioData(told, text) ? told : { journal });
}
