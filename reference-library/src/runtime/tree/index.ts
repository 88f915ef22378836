export type { AnyNode, Document, Element, ParentNode } from 'domhandler';
export * from './parse';
export * from './select';
export { elementsBelow, isElement, textOf } from './walk';
