import type { MouseEvent } from 'react';

/** A row that comes to lie under a resting pointer doesn't take the mark from the keyboard. */
export const hasMoved = ({ movementX, movementY }: MouseEvent): boolean => movementX !== 0 || movementY !== 0;
