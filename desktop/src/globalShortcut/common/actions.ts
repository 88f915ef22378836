import { defineAction } from '../../store/common/defineAction';

export const setIsEditingGlobalShortcutAction = defineAction(
  'SET_IS_EDITING_GLOBAL_SHORTCUT',
  (isEditing: boolean) => ({ isEditing }),
);
