import { styled } from '../../../styleKit';
import { Icon } from '../../Icon/Icon';
import { textTheme } from '../../Text/Text.theme';
import { OptionsIcon } from '../CitationOptions/OptionsIcon';
import { withDialogState } from '../withDialogState';
import { channelListTheme } from './ChannelList.theme';

/** At the right of a line, tells what Enter does there. */
export const CiteHintWrapper = styled.div`
  position: absolute;
  right: 24px;
  bottom: 9px;
  display: flex;
  align-items: center;
  color: ${channelListTheme.citeHintColor};
  fill: ${channelListTheme.citeHintColor};
  ${textTheme.small.normal}
  svg,
  svg + svg,
  span {
    margin-right: 4px;
  }
`;

const CiteHint = ({ isModPressed }: { isModPressed: boolean }) => (
  <CiteHintWrapper>
    {isModPressed && <OptionsIcon />}
    <Icon name="key-enter" size={16} />
    {isModPressed ? 'Cite Special' : 'Cite'}
  </CiteHintWrapper>
);

/** It alone follows the modifier key: drawing all rows for that would take long. */
export const CiteHintContainer = withDialogState(({ isModPressed }) => ({ isModPressed }), CiteHint);
