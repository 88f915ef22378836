import { compile, type Options } from 'css-select';
import { parse, type Selector, SelectorType } from 'css-what';
import type { AnyNode, Element, ParentNode } from 'domhandler';
import { removeElement } from 'domutils';
import { elementsBelow, isElement, textOf } from './walk';

const localName = (name: string) => name.slice(name.indexOf(':') + 1).toLowerCase();

/** Whether an element has the name, in any letter case; where none is asked for, also with a prefix. */
export const isNamed = (element: Element, name: string): boolean =>
  element.name === name ||
  (name.includes(':') ? element.name.toLowerCase() : localName(element.name)) === name.toLowerCase();

/** An attribute of an element, its name in any letter case. */
export function attribute({ attribs }: Element, name: string): string | undefined {
  if (Object.hasOwn(attribs, name)) return attribs[name];
  const wanted = name.toLowerCase();
  for (const key in attribs) if (key.toLowerCase() === wanted) return attribs[key];
  return undefined;
}

const isWithin = (node: AnyNode, others: ReadonlySet<AnyNode>) => {
  for (let above = node.parent; above; above = above.parent) if (others.has(above)) return true;
  return false;
};

/** The elements that stand in no other one of them. Pages nest what they should not: asking each would take for ever. */
export function outermost(elements: readonly Element[]): Element[] {
  const all = new Set<AnyNode>(elements);
  return elements.filter((element) => !isWithin(element, all));
}

const options: Options<AnyNode, Element> = {
  adapter: {
    isTag: isElement,
    getName: (element) => localName(element.name),
    getParent: (node) => node.parent,
    getChildren: (node) => ('children' in node ? node.children : []),
    getSiblings: (node) => node.parent?.children ?? [node],
    getText: textOf,
    getAttributeValue: attribute,
    hasAttrib: (element, name) => attribute(element, name) !== undefined,
    removeSubsets(nodes) {
      const all = new Set(nodes);
      return [...all].filter((node) => !isWithin(node, all));
    },
  },
  pseudos: {
    // A name with its prefix, as `markPrefixed` asks for it.
    named: (element, name) => element.name.toLowerCase() === name,
  },
};

function markPrefixed(part: Selector): Selector {
  if (part.type === SelectorType.Tag && part.name.includes(':')) {
    return { type: SelectorType.Pseudo, name: 'named', data: part.name.toLowerCase() };
  }
  if (part.type !== SelectorType.Pseudo || !Array.isArray(part.data)) return part;
  return { ...part, data: part.data.map((parts) => parts.map(markPrefixed)) };
}

type Test = (element: Element) => boolean;

interface Compiled {
  test: Test;
  /** The name that every match has, where the selector says one. */
  name?: string;
}

const compileParts = (parts: Selector[][], context?: ParentNode): Test =>
  compile<AnyNode, Element>(
    parts.map((part) => part.map(markPrefixed)),
    { ...options, context },
  );

/** The name that the last part of a selector asks for. */
function subjectOf(parts: readonly Selector[]): string | undefined {
  for (const part of parts.toReversed()) {
    if (part.type === SelectorType.Tag) return localName(part.name);
    if (part.type !== SelectorType.Attribute && part.type !== SelectorType.Pseudo) return undefined;
  }
  return undefined;
}

const compiled = new Map<string, Compiled>();

/** A selector as a test. Each is compiled once, but for those that say where the search begins. */
function prepare(selector: string, root: ParentNode): Compiled {
  const known = compiled.get(selector);
  if (known) return known;
  const parts = parse(selector);
  if (/(?:^|,)\s*[>+~]|:scope/.test(selector)) return { test: compileParts(parts, root) };
  const made = { test: compileParts(parts), name: parts.length === 1 ? subjectOf(parts[0]!) : undefined };
  // Selectors with texts of a page in them would pile up.
  if (compiled.size >= 2000) compiled.clear();
  compiled.set(selector, made);
  return made;
}

/**
 * The elements below a node that a selector finds, in the order of the text. Names are found in any letter case and
 * with any prefix: `record` finds `<marc:Record>`. One with a prefix is written `dc\\:title`.
 */
export function select(selector: string, root: ParentNode): Element[] {
  const { test } = prepare(selector, root);
  return Array.from(elementsBelow(root)).filter(test);
}

/** The first element that a selector finds. */
export function selectFirst(selector: string, root: ParentNode): Element | undefined {
  const { test } = prepare(selector, root);
  for (const element of elementsBelow(root)) if (test(element)) return element;
  return undefined;
}

/** Takes what a selector finds out of the tree. */
export function remove(selector: string, root: ParentNode): void {
  for (const element of select(selector, root)) removeElement(element);
}

/** Whether an element fits a selector. */
export const matches = (selector: string, element: Element): boolean =>
  prepare(selector, element).test(element);

/** The elements directly below a node: all, or those with a name. */
export const children = ({ children }: ParentNode, name?: string): Element[] =>
  children.filter((node): node is Element => isElement(node) && (name === undefined || isNamed(node, name)));

/** The first element directly below a node with the name. */
export const child = ({ children }: ParentNode, name: string): Element | undefined =>
  children.find((node): node is Element => isElement(node) && isNamed(node, name));

/**
 * A quick `select` for one element that is asked for many things, such as a record for the values of each field: it
 * goes through the element once, and a selector looks only at what has the right name. The tree stays as it is meanwhile.
 */
export function createFinder(root: ParentNode): (selector: string) => Element[] {
  const all: Element[] = [];
  const byName = new Map<string, Element[]>();
  for (const element of elementsBelow(root)) {
    all.push(element);
    const name = localName(element.name);
    const named = byName.get(name);
    if (named) named.push(element);
    else byName.set(name, [element]);
  }
  return (selector) => {
    const { test, name } = prepare(selector, root);
    const candidates = name === undefined ? all : byName.get(name);
    return candidates?.filter(test) ?? [];
  };
}
