import type { Surface } from '../page/surface';

export type Rectangle = readonly [x: number, y: number, width: number, height: number];

/** A line of the shadow around a surface stays: it tells white cards from white paper. */
const edge = 1;

/** What a window consists of, in the display's own dots: surfaces with round corners, row by row where these are. */
export function shapeOf(surfaces: readonly Surface[], scaleFactor: number): Rectangle[] {
  return surfaces.flatMap((surface) => {
    const left = Math.floor(surface.x * scaleFactor) - edge;
    const top = Math.floor(surface.y * scaleFactor) - edge;
    const width = Math.ceil((surface.x + surface.width) * scaleFactor) + edge - left;
    const height = Math.ceil((surface.y + surface.height) * scaleFactor) + edge - top;
    const radius = Math.min(Math.round(surface.radius * scaleFactor), width >> 1, height >> 1);
    const rows = Array.from({ length: radius }, (_, row): Rectangle[] => {
      const inset = Math.round(radius - Math.sqrt(radius ** 2 - (radius - row - 0.5) ** 2));
      const [x, length] = [left + inset, width - 2 * inset];
      return [
        [x, top + row, length, 1],
        [x, top + height - 1 - row, length, 1],
      ];
    });
    return [...rows.flat(), [left, top + radius, width, height - 2 * radius]];
  });
}
