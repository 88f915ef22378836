import { byShade, uiConstants } from '../../../styleKit';
import { dialogThemes } from '../Dialog/Dialog.theme';

const { light, dark } = uiConstants.colors;

export const toolBarTheme = {
  iconColor: byShade(light.gray[400], dark.gray[400], dialogThemes),
  hintColor: byShade(light.gray[400], dark.gray[400], dialogThemes),
};
