import { Notification } from '@reflorium/ui';
import { useAppSelector } from '../../store/renderer/store';
import { getNotification } from './getNotification';

/** The bar at the foot of a view. There is none while there is nothing to say. */
export function NotificationBar({ className }: { className?: string }) {
  const model = useAppSelector(getNotification);
  return model && <Notification className={className} {...model} />;
}
