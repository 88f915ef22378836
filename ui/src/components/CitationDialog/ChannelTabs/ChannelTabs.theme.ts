import { byShade, uiConstants } from '../../../styleKit';
import { dialogThemes } from '../Dialog/Dialog.theme';

const { light, dark } = uiConstants.colors;

export const channelTabsTheme = {
  backgroundColor: byShade(light.gray[0], dark.gray[800], dialogThemes),
};
