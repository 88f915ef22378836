import type { GlobalShortcutRecord } from '../../localSettings/common/getDefaultSettings';
import { isFn } from './keyHelpers';

/**
 * Whether keys may belong to this program wherever the user is. Shift alone types capital letters, selects, and goes back
 * through the fields of a form: with it only function keys are free.
 */
export const canBeShortcut = ({
  altKey,
  ctrlKey,
  metaKey,
  code,
}: Pick<GlobalShortcutRecord, 'altKey' | 'ctrlKey' | 'metaKey' | 'code'>): boolean =>
  altKey || ctrlKey || metaKey || isFn(code);
