import { defineAction } from '../../store/common/defineAction';
import type { ConversionType } from './state';

export const convertBackupAction = defineAction(
  'CONVERT_BACKUP',
  (conversionType: ConversionType, filePath: string, docId: string) => ({ conversionType, filePath, docId }),
);
export const convertCitationsAction = defineAction(
  'CONVERT_CITATIONS',
  (conversionType: ConversionType, backupLocation?: string) => ({ backupLocation, conversionType }),
);
export const resetConversionStateAction = defineAction('RESET_CONVERSION_STATE');
export const uploadToGoogleDocsAction = defineAction(
  'UPLOAD_TO_GOOGLE_DOCS',
  (filePath: string, docIdForUpload: string) => ({ filePath, docIdForUpload }),
);
