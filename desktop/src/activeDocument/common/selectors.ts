import type { RootState } from '../../entry/common/rootReducer';
import { phrase } from '../../phrases/common/phrase';

export const getDocSettings = (state: RootState) => state.docSettings;
export const getActiveDocId = (state: RootState) => state.docSettings.docId;
export const getDocFilePath = (state: RootState) => state.docSettings.filePath;

/** The file's name without its folder, as titles show it. */
export const getDocumentName = (state: RootState) =>
  getDocFilePath(state)?.split(/[\\/]/).at(-1) || phrase('settings.document.untitledDocument');
