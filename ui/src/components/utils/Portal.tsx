import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';

/** The page's element with this id, else its body. */
export const getRenderNode = (id?: string): HTMLElement =>
  (id === undefined ? null : document.getElementById(id)) ?? document.body;

/** Draws its children at the end of the page, above everything and outside what scrolls or clips around it. */
export const Portal = ({ id, children }: { id?: string; children: ReactNode }) =>
  createPortal(children, getRenderNode(id));
