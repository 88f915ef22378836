import type { RootState } from '../../store/common/rootReducer';

export const getDocSettings = (state: RootState) => state.docSettings;
export const getActiveDocId = (state: RootState) => state.docSettings.docId;
export const getDocFilePath = (state: RootState) => state.docSettings.filePath;
