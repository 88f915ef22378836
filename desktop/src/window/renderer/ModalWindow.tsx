import { useAppSelector } from '../../store/renderer/store';
import { getModalType } from '../common/selectors';
import { getModalWidth } from '../common/sizes';
import { PlainCard } from './PlainCard';

/** What the modal window shows. */
export function ModalWindow() {
  const type = useAppSelector(getModalType);
  return (
    <PlainCard windowType="MODAL" width={getModalWidth(type ?? 'TEXT_ERROR')}>
      {type}
    </PlainCard>
  );
}
