import { Notification, type StyleFunction, styled } from '@reflorium/ui';
import { useAppSelector } from '../../store/renderer/store';
import { getNotification } from './getNotification';

/** The bar at the foot of a view. There is none while there is nothing to say. */
export function NotificationBar({ className }: { className?: string }) {
  const model = useAppSelector(getNotification);
  return model && <Notification className={className} {...model} />;
}

/** The bar below all else that a window shows. */
export const Notice = styled(NotificationBar)<{ $background?: StyleFunction<string> }>`
  margin-bottom: 10px;
  && {
    background: ${({ $background }) => $background};
  }
`;
