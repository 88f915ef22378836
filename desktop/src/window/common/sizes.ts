import type { ViewName } from '../../view/common/state';
import type { ModalType } from './state';

/** The margins in which a page draws its content's shadow, in pixels. */
export const SHADOW_SIZE = { top: 12, right: 15, bottom: 20, left: 15 };

/** Content width of each view of the MAIN window. */
export const MAIN_WINDOW_WIDTH: Readonly<Record<ViewName, number>> = {
  success: 875,
  'success-from-anonymous': 600,
  welcome: 750,
  'document-settings': 660,
  'citation-style-settings': 660,
  'general-settings': 520,
  'word-plugin-settings': 520,
  'sources-settings': 520,
  'search-box': 600,
};

export const DEFAULT_MODAL_WIDTH = 500;

/** Content width of each modal of the MODAL window. */
export const MODAL_WINDOW_WIDTH: Readonly<Record<ModalType, number>> = {
  APPLE_EVENTS_PERMISSION: DEFAULT_MODAL_WIDTH,
  ADD_PUB: 1000,
  CONVERSION_BACKUP: 600,
  CONVERSION_END_NOTE_HINT: DEFAULT_MODAL_WIDTH,
  CONVERSION_FINISHED: 600,
  CONVERSION_GDOCS_ERROR: 600,
  CONVERSION_INCOMPLETE: 600,
  CONVERSION_NEEDED: 600,
  EDIT_PUB: 1000,
  FORMATTING_IN_PROCESS: DEFAULT_MODAL_WIDTH,
  MOVE_PUBS_TO_COLLECTIONS: 600,
  REFERENCE_OWNERSHIP: 600,
  REFERENCE_OWNERSHIP_CONFLICTS: 600,
  OLD_DOTM: DEFAULT_MODAL_WIDTH,
  PROXY: DEFAULT_MODAL_WIDTH,
  REPLACE_CITATION_STYLE: DEFAULT_MODAL_WIDTH,
  TEXT_ERROR: DEFAULT_MODAL_WIDTH,
  TIMEOUT_ERROR: DEFAULT_MODAL_WIDTH,
};

export const getViewWidth = (view: ViewName) => MAIN_WINDOW_WIDTH[view];
export const getModalWidth = (type: ModalType) => MODAL_WINDOW_WIDTH[type];
export const getWidthWithShadow = (contentWidth: number) =>
  contentWidth + SHADOW_SIZE.left + SHADOW_SIZE.right;
export const getBrowserWindowWidth = (view: ViewName) => getWidthWithShadow(getViewWidth(view));
export const getModalWindowWidth = (type: ModalType) => getWidthWithShadow(getModalWidth(type));
