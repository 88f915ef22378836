import type { RootState } from '../../entry/common/rootReducer';

export const isEditingGlobalShortcut = (state: RootState) => state.generalSettings.isEditingGlobalShortcut;
