import { byShade, inBoth, uiConstants } from '../../../styleKit';

const { light, dark } = uiConstants.colors;

export const chipTheme = {
  wrapper: {
    borderColor: byShade(light.gray[400], dark.gray[100]),
    color: byShade(light.gray[700], dark.gray[100]),
    backgroundColor: byShade(light.gray[100], dark.gray[800], {
      ...inBoth('desktop', 'transparent'),
      ...inBoth('google-docs', 'transparent'),
    }),
    borderRadius: '5px',
  },
  icon: { color: byShade(light.gray[500], dark.gray[200]) },
  closeIcon: { color: byShade(light.gray[500], dark.gray[300]) },
};
