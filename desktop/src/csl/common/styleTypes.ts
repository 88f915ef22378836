import { isUserStyleListItem } from '@reflorium/shared';
import type { CslElement, CslStyle } from './types';

/** Whether the user made the style, on the service. */
export const isUserStyle = (style: CslStyle): boolean => isUserStyleListItem(style);

export const isCommonStyle = (style: CslStyle): boolean => !isUserStyle(style);

export const isFullJsonStyle = (style: CslStyle): style is CslStyle & { csljson: CslElement } =>
  style.csljson !== undefined;
