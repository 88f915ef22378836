import { byShade, inBoth, uiConstants } from '../../styleKit';

const { light, dark } = uiConstants.colors;
export const loaderTheme = {
  backColor: byShade(light.blue[300], dark.gray[500], {
    'webapp-light': light.blue[200],
    ...inBoth('citvexa', light.red[100]),
  }),
  foreColor: byShade(light.blue[600], dark.blue[300], {
    'webapp-light': light.blue[500],
    ...inBoth('citvexa', light.red[500]),
  }),
};
