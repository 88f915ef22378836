import { byShade, uiConstants } from '../../../styleKit';
import { dialogThemes } from '../Dialog/Dialog.theme';

const { light, dark } = uiConstants.colors;

export const channelTabsTheme = {
  backgroundColor: byShade(light.gray[0], dark.gray[800], dialogThemes),
  hintColor: byShade(light.gray[400], dark.gray[300], dialogThemes),
  hintBorderColor: byShade(light.gray[300], dark.gray[300], dialogThemes),
};
