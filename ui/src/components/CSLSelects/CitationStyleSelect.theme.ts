import { byThemeName, uiConstants, withAlpha } from '../../styleKit';

const { light, dark } = uiConstants.colors;

export const citationStyleSelectTheme = {
  /** The second line of an option, and the same on the colour of the selected one. */
  filename: byThemeName({ 'desktop-light': light.gray[500], 'desktop-dark': dark.gray[300] }),
  filenameSelected: byThemeName({
    'desktop-light': withAlpha('#ffffff', 0.7),
    'desktop-dark': dark.gray[200],
  }),
  customLabel: byThemeName({
    'desktop-light': light.green[300],
    'desktop-dark': dark.green[300],
    'webapp-light': light.green[700],
    'webapp-dark': light.green[700],
  }),
};
