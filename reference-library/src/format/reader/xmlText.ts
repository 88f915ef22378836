import { type Element, textOf } from '../../runtime/tree';

/** The text of an element on one line. Files break and indent it as they like. */
export const textIn = (element: Element | undefined): string => textOf(element).replace(/\s+/g, ' ').trim();
