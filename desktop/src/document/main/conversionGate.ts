import { buildTriggerConvertShuttle } from '../../cluster/main/shuttles';
import type { ConversionType } from '../../conversion/common/state';
import type { AppStore } from '../../entry/common/createAppStore';
import { logger } from '../../logger/common/logger';
import { cancelSearchAction } from '../../search/common/actions';
import { showModalAction } from '../../window/common/actions';

/** What a request of Word is for, as far as the gate cares: a list's purpose, or which of the others it is. */
export type RequestKind = { purpose: string } | 'data' | 'other';

/** Lists of citations that are to become this program's. */
export const conversionPurposes = [
  'convertForeign',
  'convertFromCitavi',
  'convertFromEndNote',
  'convertFromGoogleDocs',
];
/** These follow a request that the user has been asked about already. */
const silentPurposes = ['addOrEdit', 'openDocSettings'];

/** Both write their citations alike, and one conversion takes them all. */
const convertedTogether: Partial<Record<ConversionType, ConversionType>> = {
  FROM_MENDELEY: 'FROM_ZOTERO',
  FROM_ZOTERO: 'FROM_MENDELEY',
};

const fromTypes: readonly ConversionType[] = [
  'FROM_CITAVI',
  'FROM_END_NOTE',
  'FROM_GOOGLE_DOCS',
  'FROM_MENDELEY',
  'FROM_ZOTERO',
];

/** Keeps off a document with another program's citations until it is converted. */
export function createConversionGate(docId: string, { dispatch }: Pick<AppStore, 'dispatch'>) {
  let needed: readonly ConversionType[] = [];
  return {
    setNeeded(types: readonly ConversionType[]): void {
      needed = types;
    },

    /** Whether a request must not be handled. Asks the user, once for each thing that the user wants. */
    checkRequestConversionNeeded(request: RequestKind): boolean {
      const [conversionType] = needed;
      if (!conversionType || request === 'data') return false;
      const purpose = request === 'other' ? '' : request.purpose;
      if (conversionPurposes.includes(purpose)) return false;
      if (silentPurposes.includes(purpose)) return true;
      logger.log.info(`[DOC] Needs conversion: ${conversionType}`);
      dispatch(cancelSearchAction());
      const submitShuttle = buildTriggerConvertShuttle(conversionType);
      dispatch(showModalAction({ type: 'CONVERSION_NEEDED', conversionType, docId, submitShuttle }));
      return true;
    },

    handleConversionSuccess(type: ConversionType): void {
      if (!fromTypes.includes(type)) return;
      needed = needed.filter((one) => one !== type && one !== convertedTogether[type]);
    },
  };
}
