import type { Report } from './protocol';

/** Whether a press on an element takes hold of the window: the innermost element that says something decides. */
function holdsWindow(element: Element | null): boolean {
  for (let current = element; current; current = current.parentElement) {
    const region = getComputedStyle(current).getPropertyValue('app-region');
    if (region === 'drag' || region === 'no-drag') return region === 'drag';
  }
  return false;
}

/** A window without a title bar is moved by those parts of its page that are made for it. */
export function watchDragging(report: (report: Report) => void): void {
  let grip: { x: number; y: number } | undefined;
  const press = ({ button, target, screenX, screenY }: PointerEvent) => {
    if (button !== 0 || !holdsWindow(target as Element)) return;
    grip = { x: window.screenX - screenX, y: window.screenY - screenY };
  };
  const move = ({ buttons, screenX, screenY }: PointerEvent) => {
    if (buttons === 0) grip = undefined;
    if (grip) report({ type: 'drag', x: grip.x + screenX, y: grip.y + screenY });
  };
  window.addEventListener('pointerdown', press, true);
  window.addEventListener('pointermove', move, true);
}
