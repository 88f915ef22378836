import type { RootState } from '../../store/common/rootReducer';

export const isEditingGlobalShortcut = (state: RootState) => state.generalSettings.isEditingGlobalShortcut;
