import { byShade, uiConstants } from '../../../styleKit';

const { light, dark } = uiConstants.colors;

export const filtersDropdownTheme = {
  title: {
    color: byShade(light.gray[500], dark.gray[200]),
    backgroundColor: byShade(light.gray[0], dark.gray[800]),
    iconColor: byShade(light.gray[400], dark.gray[200]),
  },
  filterWrapper: {
    backgroundColor: byShade(light.gray[0], dark.gray[800]),
    activeBackgroundColor: byShade(light.blue[100], dark.gray[600]),
  },
  filter: {
    backgroundColor: byShade(light.gray[100], dark.gray[800]),
    borderColor: byShade(light.gray[400], dark.gray[100]),
    color: byShade(light.gray[700], dark.gray[200]),
    borderRadius: uiConstants.borderRadius,
  },
  filterAction: { color: byShade(light.blue[300], dark.gray[400]) },
  iconAction: { color: byShade(light.blue[300], dark.gray[400]) },
  divider: {
    backgroundColor: byShade(light.gray[0], dark.gray[800]),
    lineColor: byShade(light.gray[300], dark.gray[500]),
    textColor: byShade(light.gray[400], dark.gray[500]),
  },
};
