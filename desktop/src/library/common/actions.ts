import { defineAction } from '../../store/common/defineAction';

export const importSourceFileAction = defineAction(
  'IMPORT_SOURCE_FILE',
  (filePath: string, triggerSearch?: boolean) => ({ filePath, triggerSearch }),
);
