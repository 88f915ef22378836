export type { AnyNode, Document, Element, ParentNode } from 'domhandler';
export * from './parse';
export * from './select';
export { beginningOf, elementsBelow, isElement, textOf } from './walk';
