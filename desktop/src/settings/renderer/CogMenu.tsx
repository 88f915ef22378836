import { Button, styled } from '@reflorium/ui';
import { phrase } from '../../phrases/common/phrase';
import { settingsTheme } from '../../window/renderer/settingsTheme';

const CogButton = styled(Button)`
  display: flex;
  width: max-content;
  border-right: 1px solid ${settingsTheme.separatorColor};
  border-radius: 0;
  background: transparent;
  fill: ${settingsTheme.iconColor};
  > button:hover {
    background: transparent;
    fill: ${settingsTheme.iconColor};
  }
`;

/** Opens the system's own menu with the settings. */
export const CogMenu = () => (
  <CogButton
    size="medium"
    iconLeft="cog"
    aria-label={phrase('settings.general.title')}
    onClick={() => void doVuvudud.window.openSettingsCogMenu()}
  />
);
