import { styled } from '../../../styleKit';
import { Button } from '../../Button/Button';
import { submitDialogSelector } from '../dialogSelectors';
import { withDialogState } from '../withDialogState';

interface FooterProps {
  isShown: boolean;
  labelSubmit: string;
  onCancel: ((source: 'mouse') => void) | undefined;
  onSubmit: (() => void) | undefined;
}

const Band = styled.div`
  display: flex;
  flex-shrink: 0;
  gap: 16px;
  justify-content: flex-end;
  margin: 16px 24px;
`;

function Footer({ isShown, labelSubmit, onCancel, onSubmit }: FooterProps) {
  if (!isShown) return null;
  return (
    <Band>
      {onCancel && (
        <Button kind="secondary" size="medium" onClick={() => onCancel('mouse')}>
          Cancel
        </Button>
      )}
      {onSubmit && (
        <Button kind="primary" size="medium" onClick={() => onSubmit()}>
          {labelSubmit}
        </Button>
      )}
    </Band>
  );
}

export const FooterContainer = withDialogState((state, { dialogClose, dialogSubmit }) => {
  const isCompact = state.view === 'compact';
  const canSubmit = submitDialogSelector(state);
  const label = state.isUpdatingCitation ? 'Update Citation' : 'Insert Citation';
  return {
    isShown: !state.shouldDisplayCitationOptions && (isCompact || canSubmit),
    labelSubmit: isCompact ? label : 'Update Citations & Bibliography',
    onCancel: isCompact ? dialogClose : undefined,
    onSubmit: canSubmit ? dialogSubmit : undefined,
  };
}, Footer);
