import { defineAction } from '../../store/common/defineAction';

export const updateScreenMaxAvailableWidthAction = defineAction(
  'UPDATE_SCREEN_MAX_AVAILABLE_WIDTH',
  (width: number) => ({ width }),
);
