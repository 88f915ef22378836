import { byShade, onDesktop, uiConstants } from '../../../styleKit';

const { colors, borderRadius, shadows } = uiConstants;
const { light, dark } = colors;

export const advancedSearchDropdownTheme = {
  wrapper: { borderRadius, boxShadow: onDesktop(shadows.level2, '0px 6px 20px -5px #888') },
  scrollWrapper: { backgroundColor: byShade(light.gray[0], dark.gray[800]) },
  footer: {
    backgroundColor: byShade(light.gray[100], dark.gray[500]),
    borderColor: byShade(light.gray[300], dark.gray[500]),
    color: byShade(light.gray[500], dark.gray[100]),
    hintTextColor: byShade(light.gray[400], dark.gray[100]),
  },
};
