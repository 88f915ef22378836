import type { RootState } from '../../store/common/rootReducer';
import { isEditor, type WindowType } from './state';

export const getWindowState = (state: RootState, windowType: WindowType) => state.window[windowType];
export const getModalProps = (state: RootState) => state.window.MODAL.modalProps;
export const getModalType = (state: RootState) => getModalProps(state)?.type;
export const isModalOpen = (state: RootState) => getModalType(state) !== undefined;
/** The user writes a reference, and works in other windows beside it. */
export const isReferenceEditorOpen = (state: RootState) => isEditor(getModalProps(state));
export const getCoveredEditors = (state: RootState) => state.window.MODAL.coveredEditors;

export const getWindowViewState = (state: RootState, windowType: WindowType) =>
  state.window[windowType].viewState;
export const isWindowFocused = (state: RootState, windowType: WindowType) =>
  getWindowViewState(state, windowType).focus;
export const isWindowLoading = (state: RootState, windowType: WindowType) =>
  getWindowViewState(state, windowType).loading;
export const isWindowVisible = (state: RootState, windowType: WindowType) =>
  getWindowViewState(state, windowType).visible;
export const isWindowOpening = (state: RootState, windowType: WindowType) =>
  getWindowViewState(state, windowType).opening === true;
export const isWindowWaitingForRender = (state: RootState, windowType: WindowType) =>
  getWindowViewState(state, windowType).waitForRender;
