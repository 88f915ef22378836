import { byShade, noCitvexa, uiConstants } from '../../styleKit';

const { light, dark } = uiConstants.colors;

export const tabsTheme = {
  color: byShade(light.gray[400], dark.gray[400], noCitvexa),
  colorHover: byShade(light.gray[500], dark.gray[200], noCitvexa),
  backgroundColorHover: byShade(light.gray[200], dark.gray[600], noCitvexa),
};
