import { byShade, uiConstants } from '../../../styleKit';
import { dialogThemes } from '../Dialog/Dialog.theme';

const { light, dark } = uiConstants.colors;

const shade = (lightThemes: string, darkThemes: string) => byShade(lightThemes, darkThemes, dialogThemes);

export const citationClusterTheme = {
  backgroundColor: shade(light.blue[100], dark.blue[400]),
  openBackgroundColor: shade(light.blue[200], dark.blue[300]),
  color: shade(light.blue[900], dark.blue[900]),
  iconColor: shade(light.blue[700], dark.blue[700]),
  iconCloseColor: shade(light.blue[900], dark.blue[900]),
  ghostBorderColor: shade(light.gray[500], dark.gray[300]),
  borderRadius: uiConstants.borderRadius,
  opacity: 0.8,
};
