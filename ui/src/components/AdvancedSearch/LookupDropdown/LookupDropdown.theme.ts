import { byShade, uiConstants } from '../../../styleKit';

const { light, dark } = uiConstants.colors;

export const lookupDropdownTheme = {
  headingColor: byShade(light.gray[400], dark.gray[300]),
  titleColor: byShade(light.gray[700], dark.gray[100]),
  iconColor: byShade(light.gray[500], dark.gray[200]),
  iconMargin: byShade(14, 14, { 'webapp-light': 8 }),
};
