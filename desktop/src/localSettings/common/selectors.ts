import type { RootState } from '../../entry/common/rootReducer';

export const getLocalSettings = (state: RootState) => state.localSettings;
export const getAutoUpdateBibliography = (state: RootState) => state.localSettings.autoUpdateBibliography;
export const getDefaultCitationStyle = (state: RootState) => state.localSettings.citation_style;
export const getGlobalShortcut = (state: RootState) => state.localSettings.globalShortcut;
export const getLastFileImportDate = (state: RootState) => state.localSettings.lastFileImportDate;
export const getLastFileImportTotal = (state: RootState) => state.localSettings.lastFileImportTotal;
export const getOnlineSearchOptions = (state: RootState) => state.localSettings.onlineSearchOptions;
export const getThemeName = (state: RootState) => state.localSettings.themeName;
