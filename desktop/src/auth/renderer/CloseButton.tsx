import { ButtonUnstyled, Icon, styled } from '@reflorium/ui';
import { phrase } from '../../phrases/common/phrase';

const Corner = styled(ButtonUnstyled)`
  position: absolute;
  z-index: 1;
  top: 8px;
  right: 8px;
  padding: 8px;
  svg {
    display: block;
  }
`;

/** Closes a view without a title bar, on Windows. */
export const CloseButton = ({ color, onClick }: { color: string | undefined; onClick(): void }) => (
  <Corner type="button" aria-label={phrase('modal.button.close')} onClick={onClick}>
    <Icon name="cross" size={24} color={color} />
  </Corner>
);
