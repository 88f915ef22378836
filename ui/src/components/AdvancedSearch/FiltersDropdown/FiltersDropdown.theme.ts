import { byShade, uiConstants } from '../../../styleKit';

const { light, dark } = uiConstants.colors;

export const filtersDropdownTheme = {
  subtitleColor: byShade(light.gray[500], dark.gray[200]),
  filter: {
    backgroundColor: byShade(light.gray[100], dark.gray[800]),
    borderColor: byShade(light.gray[400], dark.gray[100]),
    color: byShade(light.gray[700], dark.gray[200]),
    borderRadius: uiConstants.borderRadius,
  },
  divider: {
    lineColor: byShade(light.gray[300], dark.gray[500]),
    textColor: byShade(light.gray[400], dark.gray[500]),
  },
};
