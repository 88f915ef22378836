import { ProxyModal } from '../../proxy/renderer/ProxyModal';
import { useAppSelector } from '../../store/renderer/store';
import { getModalProps, isWindowVisible } from '../common/selectors';
import { getModalWidth } from '../common/sizes';
import { PlainCard } from './PlainCard';

/** What the modal window shows. */
export function ModalWindow() {
  const modalProps = useAppSelector(getModalProps);
  const visible = useAppSelector((state) => isWindowVisible(state, 'MODAL'));
  // It answers when it goes away, so it must not be there before it is seen.
  if (modalProps?.type === 'PROXY') return visible && <ProxyModal {...modalProps} />;
  const type = modalProps?.type;
  return (
    <PlainCard windowType="MODAL" width={getModalWidth(type ?? 'TEXT_ERROR')}>
      {type}
    </PlainCard>
  );
}
