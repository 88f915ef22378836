import { byShade, noCitvexa, uiConstants } from '../../styleKit';

const { light, dark } = uiConstants.colors;

export const infiniteScrollerTheme = {
  loadingColor: byShade(light.gray[400], dark.gray[400], noCitvexa),
};
