import type { AppStore } from '../../entry/common/createAppStore';
import { closeWindowAction } from '../../window/common/actions';
import { getModalType } from '../../window/common/selectors';
import { resetConversionStateAction } from '../common/actions';
import { getConversion } from '../common/selectors';

/** The one way out of a conversion. Its question or progress goes with it; what tells of its end stays. */
export function endConversion({ dispatch, getState }: Pick<AppStore, 'dispatch' | 'getState'>): void {
  if (!getConversion(getState()).conversionType) return;
  if (getModalType(getState()) === 'CONVERSION_BACKUP') dispatch(closeWindowAction('MODAL'));
  dispatch(resetConversionStateAction());
}
