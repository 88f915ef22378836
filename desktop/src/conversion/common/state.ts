import { defineReducer } from '../../store/common/defineReducer';

export type ConversionType =
  | 'FLATTEN_DOCUMENT'
  | 'FROM_CITAVI'
  | 'FROM_END_NOTE'
  | 'FROM_GOOGLE_DOCS'
  | 'FROM_MENDELEY'
  | 'FROM_ZOTERO'
  | 'TO_GOOGLE_DOCS';

export interface ConversionState {
  /** "BACKUP": the offer of a backup copy is shown. */
  step: 'BACKUP' | 'CONVERTING' | 'UPLOADING';
  conversionType?: ConversionType;
}

const initialState: ConversionState = { step: 'BACKUP' };

export const conversion = defineReducer(initialState, {
  CONVERT_BACKUP: (_, { conversionType }): ConversionState => ({ step: 'BACKUP', conversionType }),
  CONVERT_CITATIONS: (_, { conversionType }): ConversionState => ({ step: 'CONVERTING', conversionType }),
  UPLOAD_TO_GOOGLE_DOCS: (state): ConversionState => ({ ...state, step: 'UPLOADING' }),
  RESET_CONVERSION_STATE: () => initialState,
});
