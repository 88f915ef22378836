import type { RootState } from '../../entry/common/rootReducer';
import { settingsViews } from './state';

export const getConnectionStatus = (state: RootState) => state.ui.connectionStatus;
export const getView = (state: RootState) => state.ui.view;
export const getViewStatus = (state: RootState) => state.ui.viewStatus;
export const hasEmptyLibrary = (state: RootState) => state.ui.emptyLibrary;
export const hasOpenDocuments = (state: RootState) => state.ui.connectionStatus.documentOpen;

export const isSettingsView = (state: RootState) =>
  (settingsViews as readonly string[]).includes(state.ui.view);
