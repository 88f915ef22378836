import type { KeyboardEvent } from 'react';

export const itemsOf = (menu: Element) =>
  menu.querySelectorAll<HTMLElement>('[role="menuitem"]:not([aria-disabled="true"])');

/** Arrow keys walk through the items of a menu, and Enter or Space presses the one that has the focus. */
export function handleMenuKey(event: KeyboardEvent<HTMLElement>): void {
  const items = [...itemsOf(event.currentTarget)];
  const at = items.indexOf(event.target as HTMLElement);
  if (at < 0) return;
  if (event.key === 'ArrowDown') items[(at + 1) % items.length]?.focus();
  else if (event.key === 'ArrowUp') items.at(at - 1)?.focus();
  else if (event.key === 'Enter' || event.key === ' ') items[at]?.click();
  else return;
  event.preventDefault();
  event.stopPropagation();
}
