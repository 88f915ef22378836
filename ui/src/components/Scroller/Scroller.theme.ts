import { byShade, uiConstants } from '../../styleKit';

const { light, dark } = uiConstants.colors;

export const scrollerTheme = {
  backgroundColorThumb: byShade(light.gray[400], dark.gray[400]),
  opacityThumb: byShade(0.5, 0.5),
};
