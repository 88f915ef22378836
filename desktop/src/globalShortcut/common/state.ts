import { defineReducer } from '../../store/common/defineReducer';

export interface GeneralSettingsState {
  /** The settings page records a new global shortcut; the one in force is ignored meanwhile. */
  isEditingGlobalShortcut: boolean;
}

export const generalSettingsSlice = defineReducer(
  { isEditingGlobalShortcut: false },
  {
    SET_IS_EDITING_GLOBAL_SHORTCUT: (state, { isEditing }) => ({
      ...state,
      isEditingGlobalShortcut: isEditing,
    }),
  },
);
