import { byThemeName, uiConstants } from '../../styleKit';

const { blue, gray, green } = uiConstants.colors.light;

/** The switch wears the light colours in dark themes too. */
const everywhere = (desktop: string, others: string) =>
  byThemeName({
    'desktop-light': desktop,
    'desktop-dark': desktop,
    'webapp-light': others,
    'webapp-dark': others,
    'citvexa-light': others,
    'citvexa-dark': others,
  });

export const switchTheme = {
  color: everywhere(gray[500], gray[500]),
  activeColor: everywhere(blue[500], green[300]),
  inactiveColor: everywhere(gray[400], gray[400]),
};
