import { platform } from '../../../app/common/platform';
import { TitleBarMac } from './TitleBarMac';
import { TitleBarWin } from './TitleBarWin';

export interface TitleBarProps {
  /** Of the window. */
  focus: boolean;
  title: string;
  onClose(): void;
}

/** The title bar that the window itself, which has no frame, does without. */
export const TitleBar = platform === 'mac' ? TitleBarMac : TitleBarWin;
