import { defineReducer } from '../../store/common/defineReducer';

export type ConversionType =
  | 'FLATTEN_DOCUMENT'
  | 'FROM_CITAVI'
  | 'FROM_END_NOTE'
  | 'FROM_GOOGLE_DOCS'
  | 'FROM_MENDELEY'
  | 'FROM_ZOTERO'
  | 'TO_GOOGLE_DOCS';

/** What is converted, and the document that has asked for it. */
interface Asked {
  conversionType: ConversionType;
  docId: string;
  /** Where it lies, in Word's words. */
  filePath: string;
}

/*
 * One conversion at a time, which knows its document:
 *
 *   none ──Word asks──▶ offered ──the user agrees──▶ converting ──to Google Docs only──▶ uploading
 *    ▲                    │ step "BACKUP"               │ step "CONVERTING"                │ step "UPLOADING"
 *    └────────────────────┴──────────endConversion──────┴──────────────────────────────────┘
 *
 * It ends when it is done, fails, is cancelled, or its document or Word itself is closed.
 */
export type ConversionState =
  | ({ step: 'BACKUP' } & { [Name in keyof Asked]?: undefined })
  | ({ step: 'BACKUP' | 'CONVERTING' } & Asked)
  | ({ step: 'UPLOADING' } & Partial<Asked>);

const none = { step: 'BACKUP' } as ConversionState;

export const conversion = defineReducer(none, {
  CONVERT_BACKUP: (_, asked): ConversionState => ({ step: 'BACKUP', ...asked }),
  CONVERT_CITATIONS: ({ docId = '', filePath = '' }, { conversionType }): ConversionState => ({
    step: 'CONVERTING',
    conversionType,
    docId,
    filePath,
  }),
  // Word may still upload a document after the user has cancelled.
  UPLOAD_TO_GOOGLE_DOCS: ({ conversionType, docId }): ConversionState => ({
    step: 'UPLOADING',
    conversionType,
    docId,
  }),
  RESET_CONVERSION_STATE: () => none,
});
