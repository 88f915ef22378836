import { screen } from 'electron';
import type { AppDispatch } from '../../entry/common/createAppStore';
import { updateScreenMaxAvailableWidthAction } from '../common/actions';

/** Keeps the width of the widest display in the state, less the margins of a window. */
export function createDisplayWatcher(dispatch: AppDispatch, margins: number) {
  function measureMaxAvailableWidth() {
    const widest = Math.max(...screen.getAllDisplays().map(({ workArea }) => workArea.width));
    dispatch(updateScreenMaxAvailableWidthAction(widest - margins));
  }

  return function watchDisplayChanges() {
    for (const event of ['display-added', 'display-metrics-changed', 'display-removed'] as const) {
      // A program that starts up again, after a reload in development, must not listen twice.
      screen.off(event as 'display-added', measureMaxAvailableWidth);
      screen.on(event as 'display-added', measureMaxAvailableWidth);
    }
    measureMaxAvailableWidth();
  };
}
