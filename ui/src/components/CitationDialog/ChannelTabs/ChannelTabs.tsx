import { styled } from '../../../styleKit';
import { ElementNoDrag } from '../../ElementNoDrag/ElementNoDrag';
import { Tabs } from '../../Tabs/Tabs';
import { keyCap } from '../../utils/keyCap';
import { dialogTheme } from '../Dialog/Dialog.theme';
import { activeChannelSelector, channelListOpenSelector } from '../dialogSelectors';
import type { SearchChannel } from '../dialogState';
import { withDialogState } from '../withDialogState';
import { channelTabsTheme } from './ChannelTabs.theme';

interface ChannelTabsProps {
  isShown: boolean;
  channels: readonly SearchChannel[];
  selected: SearchChannel | undefined;
  onSelect: (index: number, source: 'mouse') => void;
}

const Strip = styled(ElementNoDrag)`
  display: flex;
  align-items: center;
  justify-content: space-between;
  padding: 6px 24px;
  border-top: 1px solid ${dialogTheme.borderColor};
  background-color: ${channelTabsTheme.backgroundColor};
`;

const KeyHint = styled.span`
  ${keyCap}
`;

function ChannelTabs({ isShown, channels, selected, onSelect }: ChannelTabsProps) {
  if (!isShown || !selected) return null;
  return (
    <Strip>
      <Tabs useIcon tabs={channels} selected={selected} onSelect={(_, index) => onSelect(index, 'mouse')} />
      <KeyHint>Tab</KeyHint>
    </Strip>
  );
}

export const ChannelTabsContainer = withDialogState(
  (state, { channelChange }) => ({
    isShown: state.channels.length > 1 && channelListOpenSelector(state),
    channels: state.channels,
    selected: activeChannelSelector(state),
    onSelect: channelChange,
  }),
  ChannelTabs,
);
