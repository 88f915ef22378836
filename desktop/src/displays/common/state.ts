import { defineReducer } from '../../store/common/defineReducer';

export interface ScreenState {
  /** Pixels that the content of the main window can take on the widest display. */
  maxAvailableWidth: number;
}

export const screen = defineReducer(
  { maxAvailableWidth: 0 },
  { UPDATE_SCREEN_MAX_AVAILABLE_WIDTH: (_, { width }) => ({ maxAvailableWidth: width }) },
);
