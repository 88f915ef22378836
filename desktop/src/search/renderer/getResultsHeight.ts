const MAX_HEIGHT = 400;
/** Of what stands there before the first results. Where that has no room, the window moves up. */
const USUAL_HEIGHT = 264;
/** Room for one result. */
const LEAST_HEIGHT = 100;

interface Place {
  /** The window's upper edge. */
  top: number;
  /** Of the display, without what the system keeps for itself. */
  availTop: number;
  availHeight: number;
}

/** The list of results takes what the rest of the window leaves of the display. */
export function getResultsHeight(rest: number, { top, availTop, availHeight }: Place): number {
  const below = availTop + availHeight - top - rest;
  const wanted = Math.max(below, Math.min(USUAL_HEIGHT, availHeight - rest));
  return Math.max(LEAST_HEIGHT, Math.min(MAX_HEIGHT, wanted));
}
