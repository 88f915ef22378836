import { Button, styled } from '@reflorium/ui';
import { useAppDispatch, useAppSelector } from '../../store/renderer/store';
import { getView } from '../../view/common/selectors';
import { closeWindowAction } from '../common/actions';
import { getModalType } from '../common/selectors';
import { BaseModal } from './BaseModal';

const say = (name: string) => `There is no “${name}” in this version of the program yet.`;

const Line = styled.div`
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 20px;
  padding: 20px;
`;

/** Stands for a view that isn't there yet. */
export function ViewNotBuilt() {
  const dispatch = useAppDispatch();
  const view = useAppSelector(getView);
  return (
    <Line>
      {say(view)}
      <Button onClick={() => dispatch(closeWindowAction('MAIN'))}>Close</Button>
    </Line>
  );
}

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
