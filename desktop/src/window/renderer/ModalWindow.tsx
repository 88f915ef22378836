import type { ComponentType } from 'react';
import { ProxyModal } from '../../proxy/renderer/ProxyModal';
import { useAppSelector } from '../../store/renderer/store';
import { assertUnreachable } from '../../utils/common/assertUnreachable';
import { getModalProps, isWindowVisible } from '../common/selectors';
import type { ModalProps, ModalPropsOf, ModalType } from '../common/state';
import { ModalNotBuilt } from './NotBuilt';

/** Every modal, frame included. It is given the fields of its type. */
const modals: { readonly [T in ModalType]: ComponentType<ModalPropsOf<T>> } = {
  ADD_PUB: ModalNotBuilt,
  APPLE_EVENTS_PERMISSION: ModalNotBuilt,
  CONVERSION_BACKUP: ModalNotBuilt,
  CONVERSION_END_NOTE_HINT: ModalNotBuilt,
  CONVERSION_FINISHED: ModalNotBuilt,
  CONVERSION_GDOCS_ERROR: ModalNotBuilt,
  CONVERSION_NEEDED: ModalNotBuilt,
  EDIT_PUB: ModalNotBuilt,
  FORMATTING_IN_PROCESS: ModalNotBuilt,
  MOVE_PUBS_TO_COLLECTIONS: ModalNotBuilt,
  OLD_DOTM: ModalNotBuilt,
  PROXY: ProxyModal,
  REPLACE_CITATION_STYLE: ModalNotBuilt,
  TEXT_ERROR: ModalNotBuilt,
  TIMEOUT_ERROR: ModalNotBuilt,
  REFERENCE_OWNERSHIP: ModalNotBuilt,
  REFERENCE_OWNERSHIP_CONFLICTS: ModalNotBuilt,
};

/** What the modal window shows. Nothing is there before it is seen: some modals answer when they go away. */
export function ModalWindow() {
  const modalProps = useAppSelector(getModalProps);
  const visible = useAppSelector((state) => isWindowVisible(state, 'MODAL'));
  if (!modalProps || !visible) return null;
  const { type } = modalProps;
  if (!Object.hasOwn(modals, type)) {
    return assertUnreachable(type as never, `Modal: Unknown type "${type}"`);
  }
  const Modal = modals[type] as ComponentType<ModalProps>;
  return <Modal {...modalProps} />;
}
