import {
  byShade,
  Icon,
  type IconName,
  Modal,
  type ModalProps,
  styled,
  uiConstants,
  useTheme,
} from '@reflorium/ui';
import type { ReactNode } from 'react';
import { useAppSelector } from '../../store/renderer/store';
import { getModalType } from '../common/selectors';
import { getModalWidth } from '../common/sizes';
import { Screen } from './Screen';

const { light, dark } = uiConstants.colors;

const baseModalTheme = {
  mark: byShade<IconName>('reflorium-mark', 'reflorium-mark-dark'),
  warningColor: byShade(light.red[400], dark.red[400]),
  warningOutline: byShade(light.gray[100], dark.gray[800]),
};

const FullWidthModal = styled(Modal)`
  && {
    width: 100%;
  }
`;

const IconColumn = styled.div`
  position: relative;
  flex-shrink: 0;
  width: 50px;
  height: 60px;
  margin-right: 24px;
`;

const Badge = styled.div`
  position: absolute;
  isolation: isolate;
  right: -9px;
  bottom: -3px;
  display: flex;
  justify-content: center;
  width: 28px;
  height: 28px;
  fill: ${baseModalTheme.warningColor};
  /* Parts the warning from what it lies on. */
  &::before {
    position: absolute;
    inset: 0;
    z-index: -1;
    clip-path: polygon(50% -4px, calc(100% + 2px) 100%, -2px 100%);
    background: ${baseModalTheme.warningOutline};
    content: '';
  }
`;

/** The program's own sign, with a badge on a warning. */
function LeftComponent({ warning }: { warning: boolean }) {
  const theme = useTheme();
  return (
    <IconColumn>
      <Icon name={baseModalTheme.mark({ theme })} width={50} height={60} />
      {warning && (
        <Badge>
          <Icon name="warning" size={26} />
        </Badge>
      )}
    </IconColumn>
  );
}

/** For modals where the keyboard is in a field or check box: Esc cancels from there too. */
export const letKeysThrough = () => false;

export interface BaseModalProps extends ModalProps {
  /** The column on the left: the program's sign, alone or with a warning on it. */
  leftContentType?: 'info' | 'warning';
  /** What there is to tell beside it. */
  notice?: ReactNode;
}

/** The usual frame of a modal, as wide as its type asks for. */
export function BaseModal({ leftContentType, notice, ...modal }: BaseModalProps) {
  const type = useAppSelector(getModalType) ?? 'TEXT_ERROR';
  return (
    <Screen windowType="MODAL" width={getModalWidth(type)} notice={notice}>
      <FullWidthModal
        focusOnMount
        {...modal}
        noCross
        LeftComponent={leftContentType && <LeftComponent warning={leftContentType === 'warning'} />}
      />
    </Screen>
  );
}
