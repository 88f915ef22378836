import { lazy } from '@reflorium/shared';
import { uiConstants } from '../../styleKit';

const getSurface = lazy(() => document.createElement('canvas').getContext('2d'));
const widths = new Map<string, number>();

/** How wide a text is in the system's font, or 0 when that can't be told. */
export function getTextWidth(text: string, fontSize: number): number {
  const key = `${fontSize} ${text}`;
  const known = widths.get(key);
  if (known !== undefined) return known;
  const surface = getSurface();
  if (!surface) return 0;
  surface.font = `${fontSize}px ${uiConstants.fonts.system}`;
  const { width } = surface.measureText(text);
  widths.set(key, width);
  return width;
}
