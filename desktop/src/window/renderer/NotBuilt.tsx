import { useAppDispatch, useAppSelector } from '../../store/renderer/store';
import { closeWindowAction } from '../common/actions';
import { getModalType } from '../common/selectors';
import { BaseModal } from './BaseModal';

const say = (name: string) => `There is no “${name}” in this version of the program yet.`;

/** Stands for a modal that isn't there yet. */
export function ModalNotBuilt() {
  const dispatch = useAppDispatch();
  const type = useAppSelector(getModalType);
  return (
    <BaseModal
      leftContentType="info"
      labelCancel="Close"
      onCancel={() => dispatch(closeWindowAction('MODAL'))}
    >
      {type && say(type)}
    </BaseModal>
  );
}
