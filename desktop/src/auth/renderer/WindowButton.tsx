import { platform } from '../../app/common/platform';
import { TrafficLights } from '../../window/renderer/TitleBar/TrafficLights';
import { CloseButton } from './CloseButton';

interface WindowButtonProps {
  onClose(): void;
  /** Of the cross on Windows. */
  crossColor: string | undefined;
  /** Of the three buttons on macOS. */
  outlineColor?: string;
}

/** How a view without a title bar is closed. */
export const WindowButton = ({ onClose, crossColor, outlineColor }: WindowButtonProps) =>
  platform === 'mac' ? (
    <TrafficLights focus showOnHoverOnly onClose={onClose} outlineColor={outlineColor} />
  ) : (
    <CloseButton color={crossColor} onClick={onClose} />
  );
