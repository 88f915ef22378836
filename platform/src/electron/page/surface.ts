/** A part of the page that can't be seen through. */
export interface Surface {
  x: number;
  y: number;
  width: number;
  height: number;
  /** Of its corners. */
  radius: number;
}

type Edges = Record<'left' | 'top' | 'right' | 'bottom', number>;

const isWithin = (inner: Edges, outer: Edges) =>
  inner.left >= outer.left &&
  inner.top >= outer.top &&
  inner.right <= outer.right &&
  inner.bottom <= outer.bottom;

const cut = (one: Edges, other: Edges): Edges => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
});

function isOpaque({ backgroundColor, backgroundImage, visibility }: CSSStyleDeclaration): boolean {
  if (visibility === 'hidden') return false;
  const alpha = /^rgba\(.*, ([\d.]+)\)$/.exec(backgroundColor)?.[1] ?? '1';
  return backgroundImage !== 'none' || Number(alpha) > 0.5;
}

/** The outermost surfaces. Styles are asked only for what reaches out of those that are found already. */
function findSurfaces(): Surface[] {
  const found: (Edges & { radius: number })[] = [];
  const visit = (element: Element, room: Edges) => {
    if (!(element instanceof HTMLElement)) return;
    const edges = cut(element.getBoundingClientRect(), room);
    const isEmpty = edges.left >= edges.right || edges.top >= edges.bottom;
    if (!isEmpty && !found.some((one) => isWithin(edges, one))) {
      // What the page keeps back for now would be a grey field. What fades in by its style sheet counts already.
      if (element.style.opacity === '0') return;
      const style = getComputedStyle(element);
      if (isOpaque(style))
        found.push({ ...edges, radius: Number.parseFloat(style.borderTopLeftRadius) || 0 });
    }
    const hidesRest =
      element.scrollHeight > element.clientHeight || element.scrollWidth > element.clientWidth;
    const inner = hidesRest && getComputedStyle(element).overflow !== 'visible' ? edges : room;
    for (const child of element.children) visit(child, inner);
  };
  const everywhere = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };
  for (const element of document.body.children) visit(element, everywhere);
  return found.map(({ left, top, right, bottom, radius }) => ({
    x: left,
    y: top,
    width: right - left,
    height: bottom - top,
    radius,
  }));
}

/** Tells the surfaces of a see-through page now and whenever they change. */
export function watchSurfaces(changed: (surfaces: Surface[]) => void): void {
  let last = '';
  let isAsked = false;
  const report = () => {
    isAsked = false;
    const surfaces = findSurfaces();
    if (JSON.stringify(surfaces) === last) return;
    last = JSON.stringify(surfaces);
    changed(surfaces);
  };
  // Once the page is laid out for the next picture, so that looking costs little.
  const ask = () => {
    if (!isAsked) requestAnimationFrame(report);
    isAsked = true;
  };
  document.addEventListener('DOMContentLoaded', () => {
    new MutationObserver(ask).observe(document.body, { childList: true, subtree: true, attributes: true });
    new ResizeObserver(ask).observe(document.documentElement);
    // A page that outgrows its window scrolls to what has the focus, and back once the window has grown too.
    document.addEventListener('scroll', ask, true);
    ask();
  });
}
