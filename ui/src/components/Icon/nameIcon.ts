import type { IconName } from './Icon';

const names = new Map<IconName, string>([
  ['cross', 'Close'],
  ['triangle-down', 'More'],
]);

/** What screen readers call a button that shows nothing but an icon, where its owner gives it no name. */
export const nameIcon = (icon: IconName): string => names.get(icon) ?? icon.replaceAll('-', ' ');
