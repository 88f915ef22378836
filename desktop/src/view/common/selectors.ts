import { getActiveDocId } from '../../docSettings/common/selectors';
import type { RootState } from '../../store/common/rootReducer';
import { isWindowVisible } from '../../window/common/selectors';
import { settingsViews } from './state';

export const getConnectionStatus = (state: RootState) => state.ui.connectionStatus;
export const getView = (state: RootState) => state.ui.view;
export const getViewStatus = (state: RootState) => state.ui.viewStatus;
export const hasEmptyLibrary = (state: RootState) => state.ui.emptyLibrary;
export const hasOpenDocuments = (state: RootState) => state.ui.connectionStatus.documentOpen;

export const isSettingsView = (state: RootState) =>
  (settingsViews as readonly string[]).includes(state.ui.view);

export const isOnOpenSearchBox = (state: RootState) =>
  isWindowVisible(state, 'MAIN') && getView(state) === 'search-box';

/** The user went from the citation dialog into the settings. */
export const isInSettingsWhileInsertingOrEditing = (state: RootState) =>
  isSettingsView(state) && ['insert-citation', 'update-citation'].includes(getViewStatus(state));

export const isSearchBoxEnabled = (state: RootState) =>
  Boolean(getActiveDocId(state)) && hasOpenDocuments(state);

export const isInsertingOrEditing = (state: RootState) =>
  isSearchBoxEnabled(state) && (isOnOpenSearchBox(state) || isInSettingsWhileInsertingOrEditing(state));
