import { defineAction } from '../../store/common/defineAction';
import type { ModalProps, ViewState, WindowType } from './state';

export const showMainWindowAction = defineAction('SHOW_MAIN_WINDOW');
export const showModalAction = defineAction('SHOW_MODAL_WINDOW', (modalProps: ModalProps) => ({
  modalProps,
}));
export const closeWindowAction = defineAction('CLOSE_WINDOW', (windowType: WindowType) => ({ windowType }));
export const reactWindowRenderedAction = defineAction('REACT_WINDOW_RENDERED', (windowType: WindowType) => ({
  windowType,
}));
export const updateWindowViewStateAction = defineAction(
  'UPDATE_WINDOW_VIEW_STATE',
  (update: Partial<ViewState>, windowType: WindowType) => ({ update, windowType }),
);
export const appQuitAction = defineAction('APP_QUIT');
export const devReloadWindowsAction = defineAction('DEV_RELOAD_WINDOWS');
export const devReloadWindowsFinishedAction = defineAction('DEV_RELOAD_WINDOWS_FINISHED');
