import type { AnyNode, Element, ParentNode } from 'domhandler';

/** Pages nest their elements as deep as they like: whatever goes through a tree does so in a loop. */

export const isElement = (node: AnyNode): node is Element =>
  node.type === 'tag' || node.type === 'script' || node.type === 'style';

/** The node that comes after another one in the text, within `root`; `skip` passes over what it holds. */
function next(node: AnyNode, root: ParentNode, skip: boolean): AnyNode | null {
  if (!skip && 'children' in node && node.children.length > 0) return node.children[0]!;
  let current: AnyNode | null = node;
  while (current && current !== root) {
    if (current.next) return current.next;
    current = current.parent;
  }
  return null;
}

/** The elements below a node, in the order of the text. */
export function* elementsBelow(root: ParentNode): Generator<Element> {
  for (let node = next(root, root, false); node; node = next(node, root, false)) {
    if (isElement(node)) yield node;
  }
}

/** The text of a node with all that it holds, but for a page's scripts and styles. */
export const textOf = (root: AnyNode | undefined): string => beginningOf(root, Number.POSITIVE_INFINITY);

/** The same, but ends after about so many characters and elements. */
export function beginningOf(root: AnyNode | undefined, length: number): string {
  if (!root) return '';
  if (!('children' in root)) return root.type === 'text' ? root.data : '';
  let text = '';
  let node = next(root, root, false);
  for (let seen = 0; node && text.length + seen < length; seen++) {
    if (node.type === 'text') text += node.data;
    node = next(node, root, node.type === 'script' || node.type === 'style');
  }
  return text;
}
