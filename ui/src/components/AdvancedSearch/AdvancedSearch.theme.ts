import { byShade, inBoth, uiConstants } from '../../styleKit';

const { light, dark } = uiConstants.colors;
const webappBorder = `1px solid ${light.gray[300]}`;

const crossSize = (width: number, height: number) => ({ width, height });

export const advancedSearchTheme = {
  backgroundColor: byShade(light.gray[200], dark.gray[100], {
    ...inBoth('google-docs', 'white'),
    'citvexa-light': light.gray[0],
    'webapp-light': light.gray[0],
  }),
  color: byShade(light.gray[600], dark.gray[200], {
    'citvexa-light': light.gray[900],
    'webapp-light': light.gray[900],
    'citvexa-dark': dark.gray[900],
    'webapp-dark': dark.gray[900],
  }),
  border: byShade('0', '0', {
    ...inBoth('webapp', webappBorder),
    ...inBoth('google-docs', '1px solid #d9d9d9'),
  }),
  placeholderColor: byShade(light.gray[500], dark.gray[300], { 'webapp-light': light.gray[400] }),
  borderRadius: uiConstants.borderRadius,
  clearIcon: {
    color: byShade(light.gray[600], dark.gray[300], {
      'citvexa-light': light.gray[600],
      'webapp-light': light.gray[400],
    }),
    size: byShade(crossSize(12, 18), crossSize(12, 18), {
      ...inBoth('citvexa', crossSize(20, 20)),
      ...inBoth('webapp', crossSize(17, 17)),
    }),
  },
};
